import { sleep } from '@vorn/gateway-api/clock';
import { logHttpError } from '../gateway/log-http-error';

/** Held by every window that has a session. Until the session ends, the window writes the user's state into the storage. */
const SESSIONS_LOCK = 'vorn:sessions';

/** How long the last writes of other windows may take to arrive after the lock is free. */
const LAST_WRITES_MS = 200;

/** Holds the lock. Returns a function that releases it. */
export function holdSessionsLock(): () => void {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  void navigator.locks.request(SESSIONS_LOCK, { mode: 'shared' }, () => ended);
  return end;
}

/**
 * Removes traces of a signed-out user from the disk, such as names of files: the browser keeps overwritten values there
 * until the whole storage is cleared. What the windows still need is written again.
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
