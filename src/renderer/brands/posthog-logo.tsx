/*
 * Draws a filled body with three spines, in one colour or in several.
 */
import { LogoDrawing, type LogoProps } from './logo';

/**
 * Paired with `COLORS` by index, so both lists must keep their order. Each begins with an absolute
 * `M`, which lets `join` make one path of them.
 */
const SPINES = ['M6.5 14 2 11.5', 'M8 11.5 5 6', 'M11.5 10V4'];
const COLORS = ['#1d4aff', '#f9bd2b', '#f54e00'];
const BODY = 'M5 19.5a7 7 0 0 1 13.2-3.2l4.3 3.2ZM16 16v.01';

/** A hedgehog. */
export function PosthogLogo(props: LogoProps) {
  return (
    <LogoDrawing {...props}>
      <path d={SPINES.join('')} />
      <path d={BODY} fill="currentColor" strokeWidth={1} />
    </LogoDrawing>
  );
}

export function PosthogColorLogo(props: LogoProps) {
  return (
    <LogoDrawing {...props}>
      {SPINES.map((spine, index) => (
        <path key={spine} d={spine} stroke={COLORS[index]} />
      ))}
      <path d={BODY} fill="var(--color-logo-mono)" stroke="var(--color-logo-mono)" strokeWidth={1} />
    </LogoDrawing>
  );
}
