import type { ReactNode } from 'react';

const TONE = {
  default: 'bg-surface-active text-muted',
  onButton: 'bg-on-button/18',
  onError: 'bg-black/20',
};

/** Shows a key. In a control, hide it from screen readers: the control itself has `aria-keyshortcuts`. */
export function KeyChip({ tone = 'default', children }: { tone?: keyof typeof TONE; children: ReactNode }) {
  return (
    <kbd
      className={`rounded-small font-ui text-tiny inline-flex h-4 min-w-4 shrink-0 items-center justify-center px-1 font-normal tabular-nums ${TONE[tone]}`}
    >
      {children}
    </kbd>
  );
}
