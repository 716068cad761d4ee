import { createContext, type ReactNode, useContext, useSyncExternalStore } from 'react';
import { useStore } from 'zustand';
import { currentRuntime, onRuntimeChange } from './running-session';
import type { SessionRuntime } from './session-runtime';
import type { SessionState } from './session-state';

const SessionContext = createContext<SessionRuntime | null>(null);

/** Mounts its children anew for every session, so that no screen keeps anything of another user. */
export function SessionScope({ children }: { children: ReactNode }) {
  const runtime = useSyncExternalStore(onRuntimeChange, currentRuntime);
  return (
    <SessionContext key={runtime?.id ?? 'signed-out'} value={runtime}>
      {children}
    </SessionContext>
  );
}

const useRuntimeIfAny = () => useContext(SessionContext) ?? currentRuntime();

export function useSessionRuntime(): SessionRuntime {
  const runtime = useRuntimeIfAny();
  if (!runtime) throw new Error('session runtime read outside a session');
  return runtime;
}

export function useSessionStore() {
  return useSessionRuntime().store;
}

/** A selector that makes a new list or record on every call needs `useStableSelector`. */
export function useVornStore<Selected>(selector: (state: SessionState) => Selected): Selected {
  return useStore(useSessionStore(), selector);
}

const watchNothing = () => () => {};

/**
 * Like `useVornStore`, for one of many rows, of which few need the store. While `isNeeded` is false, it returns
 * undefined and doesn't follow the store.
 */
export function useVornStoreWhile<Selected>(isNeeded: boolean, selector: (state: SessionState) => Selected) {
  const store = useRuntimeIfAny()?.store;
  return useSyncExternalStore(isNeeded && store ? store.subscribe : watchNothing, () =>
    isNeeded && store ? selector(store.getState()) : undefined,
  );
}
