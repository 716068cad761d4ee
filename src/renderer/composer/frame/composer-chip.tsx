import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

interface ComposerChipProps {
  /** Whether it has something to show. */
  show: boolean;
  icon: LucideIcon;
  ariaLabel: string;
  onClick(): void;
  /** What the label is about: when that changes, the chip folds over the old label and opens with the new one. */
  contentKey?: string | null;
  /** Without it, the icon stands alone. */
  children?: ReactNode;
}

export function ComposerChip({ show, icon: Icon, ariaLabel, onClick, children }: ComposerChipProps) {
  if (!show) return null;
  return (
    <button
      type="button"
      aria-label={ariaLabel}
      onClick={onClick}
      className="border-line bg-surface-raised text-small text-muted hover:bg-surface-hover h-pill mx-0.75 flex items-center gap-1.5 rounded-full border px-2.5 whitespace-nowrap"
    >
      <Icon size={12} />
      {children}
    </button>
  );
}
