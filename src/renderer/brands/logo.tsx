import type { ComponentProps, ComponentType, CSSProperties } from 'react';

export interface LogoProps {
  /** Pixels. */
  size?: number;
  className?: string;
  style?: CSSProperties;
}

/** A mark in the text colour, unless it has colours of its own. */
export type Logo = ComponentType<LogoProps>;

/** What all marks share: a square of 24 units, in which they draw with round strokes. */
export function LogoDrawing({ size = 16, ...drawing }: LogoProps & ComponentProps<'svg'>) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={3}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
      {...drawing}
    />
  );
}
