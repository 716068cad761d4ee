import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';

let count = 0;

/** For the gallery and for tests: a call that has done what it was to do, unless `rest` says otherwise. */
export function sampleCall(
  name: string,
  args: ToolCallInfo['args'] = {},
  rest: Partial<ToolCallInfo> = {},
): ToolCallInfo {
  const { status = 'completed', isError = false } = rest;
  count += 1;
  return {
    name,
    args,
    toolUseId: `call-${count}`,
    status,
    result: null,
    isError,
    outcome: status === 'completed' ? (isError ? 'error' : 'success') : null,
    target: null,
    modelId: null,
    dispatchedAt: null,
    completedAt: null,
    ...rest,
  };
}

export const running = { status: 'running' } as const;
export const failed = { isError: true } as const;
