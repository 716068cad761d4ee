import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

interface BlankProps {
  icon?: LucideIcon;
  /** A control below the text. */
  action?: ReactNode;
  children: ReactNode;
}

/** Fills the place of something that can't be shown, and says why. */
export function Blank({ icon: Icon, action, children }: BlankProps) {
  return (
    <div className="text-normal text-muted flex min-h-full grow flex-col items-center justify-center gap-2.5 px-8 py-7 text-center text-balance">
      {Icon && <Icon size={20} strokeWidth={1.5} className="text-dim shrink-0" />}
      <div className="max-w-full wrap-anywhere">{children}</div>
      {action}
    </div>
  );
}
