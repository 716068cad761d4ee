import { createStore } from 'zustand/vanilla';

export type SessionCredential = ReturnType<typeof createSessionCredential>;

/** The token, as this window knows it. Whoever needs it reads it at that moment. */
export function createSessionCredential(storage: { read(): Promise<string | null> }) {
  const token = createStore<string | null>(() => null);
  const adopt = (next: string | null) => token.setState(next);
  return {
    current: token.getState,
    adopt,
    /** Takes over the stored token. */
    async refresh() {
      const before = token.getState();
      const stored = await storage.read();
      // Who signed in or out meanwhile knows better.
      if (token.getState() === before) adopt(stored);
      return token.getState();
    },
    /** The listener hears of every other token, null included. Returns what removes it. */
    subscribe: (listener: (token: string | null) => void) => token.subscribe(listener),
  };
}

export const credential = createSessionCredential({ read: () => desktopBridge.getAuthToken() });
