import type { LucideIcon } from 'lucide-react';

export const CountPill = ({ icon: Icon, label }: { icon: LucideIcon; label: string }) => (
  <span className="border-line-faint bg-surface-raised text-small text-faint h-pill flex items-center gap-1.5 rounded-full border px-2.5 tabular-nums">
    <Icon size={11} strokeWidth={2} />
    {label}
  </span>
);
