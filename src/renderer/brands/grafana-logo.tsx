/*
 * Strokes one path, either in the text colour or with a gradient.
 */
import { useId } from 'react';
import { LogoDrawing, type LogoProps } from './logo';

/** A sun with a spiral inside. */
const SUN =
  'M12 1.5v2.5M19.4 4.6l-1.8 1.8M22.5 12H20M19.4 19.4l-1.8-1.8M12 22.5V20M4.6 19.4l1.8-1.8M1.5 12H4M4.6 4.6l1.8 1.8M12 12.5a1.8 1.8 0 0 1 1.8-2.2c4 .7 3.2 6.2-1.3 6.2a4.6 4.6 0 0 1-.3-9.1';

export function GrafanaLogo(props: LogoProps) {
  return (
    <LogoDrawing strokeWidth={2.4} {...props}>
      <path d={SUN} />
    </LogoDrawing>
  );
}

export function GrafanaColorLogo(props: LogoProps) {
  // Each instance needs its own id, because `url(#…)` searches the whole document.
  const id = useId();
  // `stroke` follows the props, so they cannot replace the gradient, which runs upwards from
  // yellow to red.
  return (
    <LogoDrawing strokeWidth={2.4} {...props} stroke={`url(#${id})`}>
      <linearGradient id={id} y1="1" x2="0" y2="0">
        <stop stopColor="#f7c611" />
        <stop offset="0.8" stopColor="#e74a2d" />
      </linearGradient>
      <path d={SUN} />
    </LogoDrawing>
  );
}
