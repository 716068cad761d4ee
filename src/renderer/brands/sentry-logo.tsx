/*
 * Draws a triangle around a dot.
 */
import { LogoDrawing, type LogoProps } from './logo';

/** An eye in a triangle. */
export function SentryLogo(props: LogoProps) {
  // The round cap makes a disc 5 units wide of the tiny line.
  return (
    <LogoDrawing strokeWidth={2.6} {...props}>
      <path d="M12 3 2 20.5h20Z" />
      <path d="M12 14.5v.01" strokeWidth={5} />
    </LogoDrawing>
  );
}
