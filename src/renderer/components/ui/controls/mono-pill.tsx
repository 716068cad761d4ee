import type { ComponentProps } from 'react';

interface MonoPillProps extends ComponentProps<'span'> {
  /** In pixels; a longer text ends in dots. */
  maxWidth?: number;
  children: string;
}

/** More than fits. A command can be as long as a book, which the browser would measure to its end. */
const SHOWN_CHARS = 200;

/** What a command, a path or a branch is called, in a line of other words. */
export function MonoPill({ maxWidth = 400, className = '', children, ...rest }: MonoPillProps) {
  return (
    <span
      {...rest}
      className={`bg-surface-active text-muted rounded-small inline-flex max-w-full min-w-0 px-1.5 align-middle font-mono text-[11.5px] leading-[17px] ${className}`}
    >
      {/* Its own limit counts where the pill's surroundings ask how wide they want to be; a share of theirs does not. */}
      <span style={{ maxWidth: maxWidth - 12 }} className="truncate">
        {children.slice(0, SHOWN_CHARS)}
      </span>
    </span>
  );
}
