/*
 * Draws four crossing bars, in one colour or in four.
 */
import { LogoDrawing, type LogoProps } from './logo';

/**
 * Each bar takes the colour at its index in `COLORS`. Where two cross, the later one lies on top.
 */
const BARS = ['M8.5 2.5v19', 'M2.5 15.5h19', 'M15.5 21.5v-19', 'M21.5 8.5h-19'];
const COLORS = ['#36c5f0', '#e01e5a', '#2eb67d', '#ecb22e'];

/** The sign before a channel's name. */
export function SlackLogo(props: LogoProps) {
  return (
    <LogoDrawing {...props}>
      <path d={BARS.join('')} />
    </LogoDrawing>
  );
}

export function SlackColorLogo(props: LogoProps) {
  return (
    <LogoDrawing {...props}>
      {BARS.map((bar, index) => (
        <path key={bar} d={bar} stroke={COLORS[index]} />
      ))}
    </LogoDrawing>
  );
}
