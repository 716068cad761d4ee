import type { ReactNode } from 'react';
import { useShimmerSettle } from '../../components/ui/motion/loading';

interface RowIconSlotProps {
  className?: string;
  children?: ReactNode;
}

/** All compact rows begin with one, so that icons and chevrons share a column. */
export const RowIconSlot = ({ className = '', children }: RowIconSlotProps) => (
  <span aria-hidden="true" className={`text-dim flex w-4 shrink-0 items-center justify-center ${className}`}>
    {children}
  </span>
);

export const ToolLine = ({ icon, children }: { icon?: ReactNode; children: ReactNode }) => (
  <div className="text-normal h-tool-row flex min-w-0 items-center gap-1.5">
    <RowIconSlot>{icon}</RowIconSlot>
    {children}
  </div>
);

/** What the agent does or has done. It shimmers while that lasts. */
export function Verb({ isRunning = false, children }: { isRunning?: boolean; children: ReactNode }) {
  return <span className={`${VERB_LOOK} ${useShimmerSettle(isRunning)}`}>{children}</span>;
}

export const VERB_LOOK =
  'text-foreground shrink-0 not-[.opacity-40]:opacity-60 group-hover/open:not-[.opacity-40]:opacity-80';

/** A word between pills. */
export const Word = ({ children }: { children: ReactNode }) => <span className="text-faint shrink-0">{children}</span>;
