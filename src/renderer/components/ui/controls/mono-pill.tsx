import type { ComponentProps } from 'react';
import { inOneLine, keepPlaces } from '../revealed-text';

interface MonoPillProps extends ComponentProps<'span'> {
  /** In pixels. A longer text is cut, with dots at its end. */
  maxWidth?: number;
  children: string;
}

/** More than fits into a pill. The browser would measure all of the text, and a command can be as long as a book. */
const SHOWN_CHARS = 200;

/** Shows a command, a path or a branch in a line of other words. */
export function MonoPill({ maxWidth = 400, className = '', children, ...rest }: MonoPillProps) {
  return (
    <span
      {...rest}
      className={`bg-surface-active text-muted rounded-small inline-flex max-w-full min-w-0 px-1.5 align-middle font-mono text-[11.5px] leading-[17px] ${className}`}
    >
      {/* The limit is in pixels. A percentage wouldn't count when the surroundings ask how wide their content wants to
          be. */}
      <span style={{ maxWidth: maxWidth - 12 }} className="truncate">
        {keepPlaces(inOneLine(children, SHOWN_CHARS))}
      </span>
    </span>
  );
}
