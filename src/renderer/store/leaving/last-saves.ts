import { boundAppStore } from '../bound-app-store';
import { finishSaving, isSaveExpected, onSaveExpected } from '../files/editing/editor-sessions';
import { finishTexts, isTextSaveExpected, onTextSaveExpected } from '../unsaved-texts/text-saves';

// Messages, answers, changes to edited files, fields that save themselves, tasks and settings are saved within a moment.
// This tells whether any such save is pending.

/** How long leaving may wait for them. */
const LAST_SAVES_MS = 2000;

const awaitedSaves = () => boundAppStore().getState().awaitedSaves;

/** Whether any save is pending. */
export const isAnySaveExpected = () => isSaveExpected() || isTextSaveExpected() || awaitedSaves().length > 0;

/** Calls the listener when `isAnySaveExpected` may have changed. Returns a function that removes it. */
export function onAnySaveExpected(listener: () => void): () => void {
  const stops = [
    onSaveExpected(listener),
    onTextSaveExpected(listener),
    boundAppStore().subscribe((state, before) => {
      if (state.awaitedSaves !== before.awaitedSaves) listener();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Completes all pending saves. Returns null when there are none. */
export function finishAllSaves(): Promise<unknown> | null {
  const awaited = awaitedSaves().map(({ save }) => save);
  const saves = [finishSaving(), finishTexts(), ...awaited].filter((saving) => saving !== null);
  return saves.length > 0 ? Promise.all(saves) : null;
}

/** Calls `leave` once the latest edits are saved, or after a while if that takes too long. */
export function afterLastSaves(leave: () => void) {
  const saving = finishAllSaves();
  if (saving === null) leave();
  else void Promise.race([saving, new Promise((resolve) => setTimeout(resolve, LAST_SAVES_MS))]).then(leave);
}
