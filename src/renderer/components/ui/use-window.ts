import { useSyncExternalStore } from 'react';

/** Returns what `read` returns, and asks it again whenever the window changes its size, gets the focus or loses it. */
export const useWithWindow = <Value>(read: () => Value): Value => useSyncExternalStore(followWindow, read);

function followWindow(onChange: () => void) {
  const listening = new AbortController();
  for (const type of ['resize', 'focus', 'blur']) addEventListener(type, onChange, listening);
  return () => listening.abort();
}
