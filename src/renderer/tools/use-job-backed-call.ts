import { selectJobForToolUseId } from '@vorn/client-core/automation/jobs-slice';
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isPromotedBashCall } from '@vorn/client-core/feed/tool-call-state';
import { synthesizeInnerToolCall } from '@vorn/client-core/transcript/job-backed-calls';
import { JOB_IN_FLIGHT_STATUSES, type VJob } from '@vorn/gateway-api/jobs';
import { useEffect, useMemo } from 'react';
import { useSessionStore, useVornStoreWhile } from '../store/session/session-scope';

const isJobBacked = (call: ToolCallInfo) => call.name === 'spawn_job' || isPromotedBashCall(call);

/** The job that the call started. */
export function useJobForToolCall(call: ToolCallInfo): VJob | undefined {
  const select = useMemo(() => selectJobForToolUseId(call.toolUseId), [call.toolUseId]);
  return useVornStoreWhile(isJobBacked(call), select);
}

/** Returns a function that returns the call as its job stands, if it is a command that went on in the background. */
export function useBackgroundCommands(calls: readonly ToolCallInfo[]) {
  const jobs = useVornStoreWhile(calls.some(isPromotedBashCall), (state) => state.jobs);
  return (call: ToolCallInfo): ToolCallInfo => {
    const job = isPromotedBashCall(call) && jobs?.find(({ toolUseId }) => toolUseId === call.toolUseId);
    return job ? synthesizeInnerToolCall(call, job, '') : call;
  };
}

/**
 * Returns the command that a job runs, as if the agent had called it itself; any other call is returned unchanged. The
 * job's output is followed unless the job is over and its result is known, since a transcript can have hundreds of such
 * jobs.
 */
export function useInnerToolCall(call: ToolCallInfo, job: VJob | undefined): ToolCallInfo {
  const session = useSessionStore();
  const isOver = job && !JOB_IN_FLIGHT_STATUSES.has(job.status) && job.inner.result !== null;
  const jobId = isOver && isPromotedBashCall(call) ? undefined : job?.id;
  const output = useVornStoreWhile(jobId !== undefined, (state) => state.jobOutputs.get(String(jobId))) ?? '';
  useEffect(() => {
    if (jobId === undefined) return;
    session.getState().subscribeJobOutput(jobId);
    return () => session.getState().unsubscribeJobOutput(jobId);
  }, [session, jobId]);
  return useMemo(() => synthesizeInnerToolCall(call, job, output), [call, job, output]);
}
