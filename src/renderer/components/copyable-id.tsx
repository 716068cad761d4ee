import type { MouseEvent } from 'react';
import { useCopy } from './ui/use-copy';

interface CopyableIdProps {
  value: string;
  /** Says what a click copies. */
  label: string;
  /** Shows only the beginning. */
  truncate?: boolean;
  /** Keeps the click from the element around it, which has another use for clicks. */
  stopPropagation?: boolean;
  className?: string;
}

/** An id that a click copies. */
export function CopyableId({ value, label, truncate, stopPropagation, className = '' }: CopyableIdProps) {
  const { copy, outcome } = useCopy();
  const copyId = (event: MouseEvent<HTMLButtonElement>) => {
    if (stopPropagation) event.stopPropagation();
    if (event.detail > 0) event.currentTarget.blur(); // pressed with the pointer, not with a key
    copy(value);
  };
  return (
    <button
      type="button"
      aria-label={label}
      onClick={copyId}
      className={`hover:text-highlight duration-hover font-mono transition-colors ${className}`}
    >
      {outcome === 'copied' ? 'copied' : truncate ? value.slice(0, 8) : value}
    </button>
  );
}
