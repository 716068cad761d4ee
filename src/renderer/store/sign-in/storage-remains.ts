import { sleep } from '@vorn/gateway-api/clock';
import { logHttpError } from '../gateway/log-http-error';

/** Held by every window that has a session: until it ends, the window writes into the storage what its user is at. */
const SESSIONS_LOCK = 'vorn:sessions';

/** What other windows wrote last may arrive after their lock is free. */
const LAST_WRITES_MS = 200;

/** Returns what ends that. */
export function holdSessionsLock(): () => void {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  void navigator.locks.request(SESSIONS_LOCK, { mode: 'shared' }, () => ended);
  return end;
}

/**
 * Takes off the disk what a user who has signed out was at, like the names of files: the browser keeps overwritten values
 * there until the whole storage is cleared. What the windows still remember is written anew.
 */
export async function clearStorageRemains() {
  try {
    await navigator.locks.request(SESSIONS_LOCK, async () => {
      await sleep(LAST_WRITES_MS);
      const kept = Object.entries(localStorage);
      await desktopBridge.clearLocalStorage();
      for (const [key, value] of kept) localStorage.setItem(key, value);
    });
  } catch (error) {
    logHttpError('clearStorageRemains', error);
  }
}
