/*
 * Draws an open ring with a bar, in one colour or in two.
 */
import { LogoDrawing, type LogoProps } from './logo';

const RING = 'M18.6 6.2A8.8 8.8 0 1 0 20.8 12';
/**
 * Begins at 20.8 12, where the ring ends, so that the strokes meet.
 */
const BAR = 'M20.8 12h-7.3';

export function GoogleLogo(props: LogoProps) {
  return (
    <LogoDrawing {...props}>
      <path d={RING + BAR} />
    </LogoDrawing>
  );
}

export function GoogleColorLogo(props: LogoProps) {
  return (
    <LogoDrawing {...props}>
      <path d={RING} stroke="#4285f4" />
      <path d={BAR} stroke="#ea4335" />
    </LogoDrawing>
  );
}
