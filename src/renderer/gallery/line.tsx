import type { ReactNode } from 'react';

/** One row of samples, with an optional label in front. */
export function Line({ label, children }: { label?: string; children: ReactNode }) {
  return (
    <div className="flex w-full flex-wrap items-center gap-2">
      {label && <span className="text-faint text-small w-17 shrink-0">{label}</span>}
      {children}
    </div>
  );
}
