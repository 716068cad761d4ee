import type { ComponentType, CSSProperties } from 'react';

export interface LogoProps {
  /** Pixels. */
  size?: number;
  className?: string;
  style?: CSSProperties;
}

/** A mark in the text colour, unless it has colours of its own. */
export type Logo = ComponentType<LogoProps>;
