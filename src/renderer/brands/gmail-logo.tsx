/*
 * Draws an envelope with a notched top, as one outline.
 */
import { LogoDrawing, type LogoProps } from './logo';

export function GmailLogo(props: LogoProps) {
  return (
    <LogoDrawing strokeWidth={2.6} {...props}>
      <path d="M2.5 19V5l9.5 7.5L21.5 5v14Z" />
    </LogoDrawing>
  );
}
