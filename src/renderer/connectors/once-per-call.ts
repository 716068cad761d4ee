import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';

/** Makes `read` remember its result for each call. A call that changes is a new record, and is read again. */
export function oncePerCall<Value>(read: (call: ToolCallInfo) => Value): (call: ToolCallInfo) => Value {
  const known = new WeakMap<ToolCallInfo, { value: Value }>();
  return (call) => {
    const before = known.get(call);
    if (before) return before.value;
    const value = read(call);
    known.set(call, { value });
    return value;
  };
}
