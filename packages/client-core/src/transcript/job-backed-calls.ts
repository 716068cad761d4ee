import { JOB_IN_FLIGHT_STATUSES, type VJob } from '@vorn/gateway-api/jobs';
import type { ToolCallInfo } from '../feed/tool-call-info';
import { isPromotedBashCall } from '../feed/tool-call-state';

/**
 * Returns the call that a job carries out, as a row shows it. `spawn` is the call that started the job, and `output` is
 * what the job has written so far.
 */
export function synthesizeInnerToolCall(spawn: ToolCallInfo, job: VJob | undefined, output: string): ToolCallInfo {
  if (isPromotedBashCall(spawn)) return synthesizePromotedBash(spawn, job, output);
  const { tool, args } = spawn.args;
  if (spawn.name !== 'spawn_job' || typeof tool !== 'string' || tool === '') return spawn;

  const endedWithoutJob = !job && spawn.status === 'completed' && spawn.outcome !== 'success';
  const isSettled = job ? !JOB_IN_FLIGHT_STATUSES.has(job.status) : endedWithoutJob;
  const isError = job ? job.inner.isError : endedWithoutJob && spawn.isError;
  return {
    name: tool,
    toolUseId: spawn.toolUseId,
    args: (args ?? {}) as ToolCallInfo['args'],
    status: spawn.status === 'pending' ? 'pending' : isSettled ? 'completed' : 'running',
    result: output || (job ? job.inner.result : spawn.result),
    isError,
    outcome: spawn.status !== 'pending' && isSettled ? (job ? jobOutcome(job, isError) : spawn.outcome) : null,
    target: job?.inner.target ?? null,
    modelId: spawn.modelId,
    dispatchedAt: spawn.dispatchedAt,
    completedAt: spawn.completedAt,
    resultMetadata: job?.inner.resultMetadata,
    isAsync: true,
    outputRecord: job?.outputRecord ?? null,
  };
}

function synthesizePromotedBash(spawn: ToolCallInfo, job: VJob | undefined, output: string): ToolCallInfo {
  const settled = job && !JOB_IN_FLIGHT_STATUSES.has(job.status) ? job : null;
  const isError = settled ? settled.status === 'failed' || settled.inner.isError : false;
  const { outputChunks, ...call } = spawn;
  return {
    ...call,
    status: settled ? 'completed' : 'running',
    // The result that the job recorded at its end is complete, while the stream may have lost some of it.
    result: settled ? (settled.inner.result ?? (output || null)) : output || outputChunks?.join('') || null,
    isError,
    outcome: settled && jobOutcome(settled, isError),
    resultMetadata: job?.inner.resultMetadata,
    isAsync: true,
    outputRecord: job?.outputRecord ?? null,
    promoted: !isImmediateBackground(spawn.args),
  };
}

/** Whether the call asked for a job from the start. */
function isImmediateBackground({ background }: ToolCallInfo['args']): boolean {
  return background === true || background === 'immediate';
}

export function jobOutcome({ status }: VJob, isError: boolean) {
  if (status === 'cancelled') return 'cancelled';
  return status === 'failed' || isError ? 'error' : 'success';
}
