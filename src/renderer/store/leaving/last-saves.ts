import { boundAppStore } from '../bound-app-store';
import { finishSaving } from '../files/editing/editor-sessions';
import { finishTexts } from '../unsaved-texts/text-saves';

// Messages, answers, changes to edited files, fields that save themselves, tasks and settings are saved within a moment.
// Leaving the window waits for them.

/** How long leaving may wait for them. */
const LAST_SAVES_MS = 2000;

/** Completes all pending saves. Returns null when there are none. */
export function finishAllSaves(): Promise<unknown> | null {
  const awaited = boundAppStore()
    .getState()
    .awaitedSaves.map(({ save }) => save);
  const saves = [finishSaving(), finishTexts(), ...awaited].filter((saving) => saving !== null);
  return saves.length > 0 ? Promise.all(saves) : null;
}

/** Calls `leave` once the latest edits are saved, or after a while if that takes too long. */
export function afterLastSaves(leave: () => void) {
  const saving = finishAllSaves();
  if (saving === null) leave();
  else void Promise.race([saving, new Promise((resolve) => setTimeout(resolve, LAST_SAVES_MS))]).then(leave);
}
