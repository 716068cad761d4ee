import { createStore } from 'zustand/vanilla';

export type SessionCredential = ReturnType<typeof createSessionCredential>;

/** The token, as this window knows it. Whoever needs it reads it at that moment. */
export function createSessionCredential() {
  const token = createStore<string | null>(() => null);
  return {
    current: token.getState,
    adopt: (next: string | null) => token.setState(next),
    /** The listener hears of every other token, null included. Returns what removes it. */
    subscribe: (listener: (token: string | null) => void) => token.subscribe(listener),
  };
}

export const credential = createSessionCredential();
