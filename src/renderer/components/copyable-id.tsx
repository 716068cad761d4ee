import { type MouseEvent, useEffect, useState } from 'react';

const COPIED_MS = 2000;

interface CopyableIdProps {
  value: string;
  /** Says what a click copies. */
  label: string;
  /** Shows only the beginning. */
  truncate?: boolean;
  /** It stands in something that is clicked for another reason. */
  stopPropagation?: boolean;
  className?: string;
}

/** An id that a click copies. */
export function CopyableId({ value, label, truncate, stopPropagation, className = '' }: CopyableIdProps) {
  const [copied, setCopied] = useState<{ at: number } | null>(null);
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(null), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copied]);
  const copy = (event: MouseEvent<HTMLButtonElement>) => {
    if (stopPropagation) event.stopPropagation();
    if (event.detail > 0) event.currentTarget.blur(); // pressed with the pointer, not with a key
    navigator.clipboard.writeText(value).then(
      () => setCopied({ at: Date.now() }),
      (error) => console.warn('[CopyableId] could not copy:', error),
    );
  };
  return (
    <button
      type="button"
      aria-label={label}
      onClick={copy}
      className={`hover:text-highlight duration-hover font-mono transition-colors ${className}`}
    >
      {copied ? 'copied' : truncate ? value.slice(0, 8) : value}
    </button>
  );
}
