import { currentRuntime } from './running-session';
import type { SessionRuntime } from './session-runtime';

/** Keeps up to `limit` values, and drops those that were stored earliest. They end with the session that stored them. */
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
