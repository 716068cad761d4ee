import type { ToolCallInfo } from '../feed/tool-call-info';

export function isToolRunning({ status }: Pick<ToolCallInfo, 'status'>): boolean {
  return status !== 'completed';
}

export function isToolError({ status, isError }: Pick<ToolCallInfo, 'status' | 'isError'>): boolean {
  return isError && status === 'completed';
}

export function anyRunning(calls: readonly ToolCallInfo[]): boolean {
  return calls.some(isToolRunning);
}

/** Whether there are calls, and none has succeeded or still may. */
export function allError(calls: readonly ToolCallInfo[]): boolean {
  return calls.length > 0 && calls.every(isToolError);
}

/** A command that runs on as a job. */
export function isPromotedBashCall({ name, resultMetadata }: ToolCallInfo): boolean {
  return name === 'bash' && resultMetadata?.type === 'spawn_job';
}

/** The call asked for a job from the start. */
export function isImmediateBackground({ background }: ToolCallInfo['args']): boolean {
  return background === true || background === 'immediate';
}
