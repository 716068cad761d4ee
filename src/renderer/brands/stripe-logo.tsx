/*
 * Draws an S as one thick curve with flat ends.
 */
import { LogoDrawing, type LogoProps } from './logo';

export function StripeLogo(props: LogoProps) {
  return (
    <LogoDrawing strokeWidth={4.2} strokeLinecap="butt" {...props}>
      <path d="M18.5 5.2C14 3 7.2 3.2 7.2 7.5c0 5.4 10.6 3.2 10.6 8.8 0 4.7-7.3 5-12.3 2.2" />
    </LogoDrawing>
  );
}
