/*
 * Draws three slanting lines in the text colour, in a fixed colour, or shaded on a dark ground.
 * The three variants share the path data.
 */
import { useId } from 'react';
import { LogoDrawing, type LogoProps } from './logo';

const LINES = 'M3.5 11.5l9 9M5 5l14 14M11.5 3.5l9 9';

export function LinearLogo(props: LogoProps) {
  return (
    <LogoDrawing {...props}>
      <path d={LINES} />
    </LogoDrawing>
  );
}

export function LinearColorLogo(props: LogoProps) {
  return (
    <LogoDrawing {...props} stroke="#5e6ad2">
      <path d={LINES} />
    </LogoDrawing>
  );
}

/** The mark on a background of its own, to fill a tile. */
export function LinearIconLogo(props: LogoProps) {
  // Two gradients need ids here, so each adds its own ending to the one that is unique to this
  // instance.
  const id = useId();
  // The ground is painted first, or it would hide the lines. The matrix shrinks them to 14.4 of 24
  // units and moves them by 4.8, which centres them.
  return (
    <LogoDrawing {...props} stroke={`url(#${id}-lines)`}>
      <linearGradient id={`${id}-ground`} x2="0" y2="1">
        <stop stopColor="#2d2e31" />
        <stop offset="1" stopColor="#0f1012" />
      </linearGradient>
      <linearGradient id={`${id}-lines`} x2="0" y2="1">
        <stop stopColor="#fff" />
        <stop offset="1" stopColor="#ccc" />
      </linearGradient>
      <path d="M0 0h24v24H0Z" fill={`url(#${id}-ground)`} stroke="none" />
      <path d={LINES} transform="matrix(.6 0 0 .6 4.8 4.8)" />
    </LogoDrawing>
  );
}
