import { useSyncExternalStore } from 'react';

/** Returns what `read` returns, and asks it again whenever the window's size changes. */
export const useWithWindowSize = <Value>(read: () => Value): Value => useSyncExternalStore(followWindow, read);

function followWindow(onChange: () => void) {
  addEventListener('resize', onChange);
  return () => removeEventListener('resize', onChange);
}
