import type { LucideIcon } from 'lucide-react';

interface MeterProps {
  icon: LucideIcon;
  label: string;
  /** May exceed 100. Undefined while it isn't known. */
  percent: number | undefined;
}

/** Shows how much of something is used. */
export function Meter({ icon: Icon, label, percent }: MeterProps) {
  const value = percent === undefined ? '-' : `${Math.floor(percent)}%`;
  const filled = Math.min(Math.max(percent ?? 0, 0), 100);
  const aria = percent !== undefined && {
    role: 'meter',
    'aria-label': label,
    'aria-valuemin': 0,
    'aria-valuemax': 100,
    'aria-valuenow': filled,
    'aria-valuetext': value,
  };
  return (
    <div {...aria} className="w-full">
      <p className="text-medium text-highlight flex items-center gap-1.5 pb-2">
        <Icon size={12} className="text-muted shrink-0" />
        <span className="min-w-0 wrap-anywhere">{label}</span>
        <span className="text-normal text-primary ml-auto font-mono tabular-nums">{value}</span>
      </p>
      <div className="bg-surface-pressed h-1.5 overflow-hidden rounded-full">
        <div style={{ width: `${filled}%` }} className="bg-accent h-full rounded-full" />
      </div>
    </div>
  );
}
