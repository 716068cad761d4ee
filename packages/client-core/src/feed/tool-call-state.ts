import type { ToolCompletedPayload } from '@vorn/gateway-api/thread-events';
import type { ToolCallInfo, ToolOutcome } from './tool-call-info';

type CallOutcome = Pick<ToolCompletedPayload, 'outcome' | 'is_error'>;

export function toolOutcome({ outcome, is_error }: CallOutcome): ToolOutcome {
  return outcome ?? (is_error ? 'error' : 'success');
}

export function toolCallSucceeded(payload: CallOutcome): boolean {
  return toolOutcome(payload) === 'success';
}

export function isToolRunning({ status }: Pick<ToolCallInfo, 'status'>): boolean {
  return status !== 'completed';
}

export function isToolError({ status, isError }: Pick<ToolCallInfo, 'status' | 'isError'>): boolean {
  return isError && status === 'completed';
}

export function anyRunning(calls: readonly ToolCallInfo[]): boolean {
  return calls.some(isToolRunning);
}

/** Whether there are calls, and all of them have failed. */
export function allError(calls: readonly ToolCallInfo[]): boolean {
  return calls.length > 0 && calls.every(isToolError);
}

/** Whether the call is a command that continues as a job. */
export function isPromotedBashCall({ name, resultMetadata }: ToolCallInfo): boolean {
  return name === 'bash' && resultMetadata?.type === 'spawn_job';
}

/** Whether the call asked for a job from the start. */
export function isImmediateBackground({ background }: ToolCallInfo['args']): boolean {
  return background === true || background === 'immediate';
}
