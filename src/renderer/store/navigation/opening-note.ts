import { sleep } from '@vorn/gateway-api/clock';
import type { GetAppState } from '../app-state';
import { currentRuntime } from '../session/running-session';

/** Begins the name of a note. Its window holds a lock of the same name until the note is gone. */
const NOTE = 'vorn:opening ';

/** How long a window must still respond once it has read the thread that it opened. */
const REST_MS = 5000;

/**
 * Notes in the local storage that the window opens its selected tab, until the tab is open or the page is left. Resolves
 * to whether the last two windows that opened this tab have ended with their notes still there: they froze or crashed.
 */
export async function noteOpening(app: GetAppState): Promise<boolean> {
  const tabId = app().selectedTabId;
  if (tabId === null) return false;
  const note = NOTE + crypto.randomUUID();
  const forget = () => localStorage.removeItem(note);
  try {
    void navigator.locks.request(note, () => untilAtRest(app).then(forget));
    const { held = [] } = await navigator.locks.query();
    const running = new Set(held.map(({ name }) => name));
    const left = Object.entries(localStorage).filter(([key]) => key.startsWith(NOTE) && !running.has(key));
    for (const [key] of left) localStorage.removeItem(key);
    const notes = left.map(([, text]) => text);
    const again = `${tabId} again`;
    localStorage.setItem(note, notes.includes(tabId) || notes.includes(again) ? again : tabId);
    // When the last window closes, the browser ends so soon that it may lose what `pagehide` changes.
    for (const event of ['beforeunload', 'pagehide']) addEventListener(event, forget);
    return notes.includes(again);
  } catch (error) {
    console.error('[navigation] a freeze at this start would not be noticed:', error);
    return false;
  }
}

async function untilAtRest(app: GetAppState) {
  do await sleep(REST_MS);
  while (isReading(app().currentThreadId));
  await sleep(REST_MS);
}

const isReading = (threadId: string | null) =>
  threadId !== null && currentRuntime()?.store.getState().messagesByThread.has(threadId) === false;
