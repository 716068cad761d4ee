/*
 * Crosses a thick line with a thin one, both with flat ends.
 */
import { LogoDrawing, type LogoProps } from './logo';

export function XLogo(props: LogoProps) {
  return (
    <LogoDrawing strokeLinecap="butt" {...props}>
      <path d="M4.5 2.5 19.5 21.5" strokeWidth={5} />
      <path d="M20 2.5 4 21.5" strokeWidth={2} />
    </LogoDrawing>
  );
}
