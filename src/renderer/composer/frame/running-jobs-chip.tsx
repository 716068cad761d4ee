import { selectRunningJobCountForThread } from '@vorn/client-core/automation/jobs-slice';
import { counted } from '@vorn/client-core/text/counted';
import { selectChildThreads } from '@vorn/client-core/threads/thread-selectors';
import { isThreadStatusActive } from '@vorn/gateway-api/thread';
import { Terminal } from 'lucide-react';
import { useMemo } from 'react';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { ComposerChip } from './composer-chip';

/** Counts what the thread has running in the background: commands and subagents. */
export function RunningJobsChip({ threadId }: { threadId: string }) {
  const jobs = useVornStore(useMemo(() => selectRunningJobCountForThread(threadId), [threadId]));
  const subagents = useVornStore(
    (state) => selectChildThreads(state, threadId).filter(({ status }) => isThreadStatusActive(status)).length,
  );
  const count = jobs + subagents;
  const label = counted(count, 'job');
  return (
    <ComposerChip
      show={count > 0}
      icon={Terminal}
      ariaLabel={`${label} running — open jobs`}
      onClick={() => useStore.getState().openSidePanelJobs(threadId)}
    >
      {label}
    </ComposerChip>
  );
}
