import type { OutputFollower } from '@vorn/client-core/automation/job-output-streams';
import { selectJobById } from '@vorn/client-core/automation/jobs-slice';
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { jobOutcome } from '@vorn/client-core/transcript/job-backed-calls';
import { JOB_IN_FLIGHT_STATUSES, type VJob } from '@vorn/gateway-api/jobs';
import { Suspense, useCallback, useMemo, useState } from 'react';
import { Blank } from '../../components/ui/blank';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { revealHidden } from '../../components/ui/revealed-text';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { ToolScope } from '../../tools/tool-scope';
import { CancelButton } from '../rows/cancel-button';
import { jobLabel } from '../rows/job-rows';
import { useIsSeen } from '../use-is-seen';
import { OutputTerminal } from './load-terminal';
import { TerminalFooter } from './terminal-footer';

/** Shows a job's output in a terminal, and how the job is doing. */
export function TerminalPanel({ jobId }: { jobId?: string }) {
  if (!jobId) return <Blank>No job bound.</Blank>;
  return <BoundTerminal key={jobId} jobId={jobId} />;
}

function BoundTerminal({ jobId }: { jobId: string }) {
  const session = useSessionStore();
  const job = useVornStore(useMemo(() => selectJobById(jobId), [jobId]));
  const follow = useCallback(
    (follower: OutputFollower) => session.getState().followJobOutput(jobId, follower),
    [session, jobId],
  );
  const isSeen = useIsSeen();
  const [wasSeen, setWasSeen] = useState(isSeen);
  if (isSeen && !wasSeen) setWasSeen(true);
  if (!wasSeen) return null; // a hidden panel has no room to lay out lines
  return (
    <>
      <Suspense fallback={<LoadingBlank />}>
        <OutputTerminal follow={follow} preface={job ? formatCommandPreface(jobLabel(job)) : ''} isSeen={isSeen} />
      </Suspense>
      {job && (
        <ToolScope threadId={job.originThreadId ?? ''}>
          {/* Keys can't reach the one on the job's card. */}
          <TerminalFooter
            tc={jobAsToolCall(job)}
            cancel={<CancelButton label="Cancel job" onCancel={() => void session.getState().cancelJob(jobId)} />}
          />
        </ToolScope>
      )}
    </>
  );
}

function jobAsToolCall(job: VJob): ToolCallInfo {
  const { toolName: name, target, ...inner } = job.inner;
  const isRunning = JOB_IN_FLIGHT_STATUSES.has(job.status);
  return {
    ...inner,
    name,
    toolUseId: job.toolUseId ?? job.id,
    target: target ?? null,
    status: isRunning ? 'running' : 'completed',
    outcome: isRunning ? null : jobOutcome(job, inner.isError),
    modelId: null,
    dispatchedAt: job.startedAt ?? job.createdAt,
    completedAt: isRunning ? null : (job.endedAt ?? job.updatedAt),
    outputRecord: job.outputRecord,
  };
}

const DIM = '\u001b[2m';
const PLAIN = '\u001b[0m';

/** Returns "$" and the command. Its other lines are indented. What it would do to the terminal shows as text. */
export function formatCommandPreface(command: string) {
  return command && `${DIM}$${PLAIN} ${revealHidden(command).replaceAll('\n', '\r\n  ')}\r\n`;
}
