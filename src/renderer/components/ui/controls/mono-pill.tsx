import type { ComponentProps } from 'react';

interface MonoPillProps extends ComponentProps<'span'> {
  /** In pixels; a longer text ends in dots. */
  maxWidth?: number;
}

/** What a command, a path or a branch is called, in a line of other words. */
export function MonoPill({ maxWidth = 400, className = '', ...rest }: MonoPillProps) {
  return (
    <span
      {...rest}
      style={{ maxWidth: `min(100%, ${maxWidth}px)` }}
      className={`bg-surface-active text-muted rounded-small inline-block truncate px-1.5 align-middle font-mono text-[11.5px] leading-[17px] ${className}`}
    />
  );
}
