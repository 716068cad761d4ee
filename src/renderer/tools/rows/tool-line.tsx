import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import type { ReactNode } from 'react';
import { useShimmerSettle } from '../../components/ui/motion/loading';
import { phraseFor } from '../describe-tool';

interface RowIconSlotProps {
  className?: string;
  children?: ReactNode;
}

/** The place of a row's icon. All compact rows begin with one, so that icons and chevrons stand in one column. */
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

/** What the agent does or has done. It shimmers while the agent is at work. */
export function Verb({ isRunning = false, children }: { isRunning?: boolean; children: ReactNode }) {
  return <span className={`${VERB_LOOK} ${useShimmerSettle(isRunning)}`}>{children}</span>;
}

/** The verb of a call. `category` has the words for a call that runs, and for one that is done. */
export const CallVerb = ({ tc, category }: { tc: ToolCallInfo; category(inProgress: boolean): string }) => (
  <Verb isRunning={isToolRunning(tc)}>{phraseFor(tc, category)}</Verb>
);

const VERB_LOOK = 'text-foreground shrink-0 not-[.opacity-40]:opacity-60 group-hover/open:not-[.opacity-40]:opacity-80';

/** A word between two pills. */
export const Word = ({ children }: { children: ReactNode }) => (
  <span className="text-faint max-w-50 shrink-0 truncate">{children}</span>
);
