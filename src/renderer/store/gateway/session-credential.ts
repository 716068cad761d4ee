import { createStore } from 'zustand/vanilla';

export type SessionCredential = ReturnType<typeof createSessionCredential>;

/** The token as this window knows it. It may change at any time, so read it when it is needed. */
export function createSessionCredential() {
  const token = createStore<string | null>(() => null);
  return {
    current: token.getState,
    adopt: (next: string | null) => token.setState(next),
    /** Calls the listener with every new token, or null. Returns a function that removes it. */
    subscribe: (listener: (token: string | null) => void) => token.subscribe(listener),
  };
}

export const credential = createSessionCredential();
