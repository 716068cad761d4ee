/*
 * Fills two sparks with the text colour or with a gradient of five colours.
 */
import { useId } from 'react';
import { LogoDrawing, type LogoProps } from './logo';

/** Two sparks. */
const MAGIC_PATTERNS_PATH =
  'M9.5 4.5C11.2 12.3 11.2 12.3 19.0 14C11.2 15.7 11.2 15.7 9.5 23.5C7.8 15.7 7.8 15.7 0.0 14C7.8 12.3 7.8 12.3 9.5 4.5ZM19 0.5C19.9 4.6 19.9 4.6 24 5.5C19.9 6.4 19.9 6.4 19 10.5C18.1 6.4 18.1 6.4 14 5.5C18.1 4.6 18.1 4.6 19 0.5Z';

export function MagicPatternsLogo(props: LogoProps) {
  return (
    <LogoDrawing fill="currentColor" stroke="none" {...props}>
      <path d={MAGIC_PATTERNS_PATH} />
    </LogoDrawing>
  );
}

export function MagicPatternsColorLogo(props: LogoProps) {
  // Keeps the gradients of several logos on one page apart.
  const id = useId();
  // `fill` and `stroke` follow the props, so the gradient holds. It runs from the top right to the
  // bottom left across the box of the path; as both sparks are one path, they share a single run
  // of colours.
  return (
    <LogoDrawing {...props} fill={`url(#${id})`} stroke="none">
      <linearGradient id={id} x1="1" x2="0" y2="1">
        <stop stopColor="#bfffa2" />
        <stop offset="0.274" stopColor="#7cd27f" />
        <stop offset="0.788" stopColor="#abcbe0" />
        <stop offset="0.894" stopColor="#cbabce" />
        <stop offset="0.971" stopColor="#a390cb" />
      </linearGradient>
      <path d={MAGIC_PATTERNS_PATH} />
    </LogoDrawing>
  );
}
