import { currentRuntime } from './running-session';
import type { SessionRuntime } from './session-runtime';

/** Keeps so many values, and drops what was stored earliest. They go with the session in which they were stored. */
export function sessionCache<Value>(limit: number) {
  const bySession = new WeakMap<SessionRuntime, Map<string, Value>>();
  return {
    get(key: string): Value | undefined {
      const session = currentRuntime();
      return session ? bySession.get(session)?.get(key) : undefined;
    },
    set(key: string, value: Value) {
      const session = currentRuntime();
      if (!session) return;
      const values = bySession.get(session) ?? new Map<string, Value>();
      bySession.set(session, values.set(key, value));
      const [earliest] = values.keys();
      if (values.size > limit && earliest !== undefined) values.delete(earliest);
    },
  };
}
