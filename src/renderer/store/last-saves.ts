import { awaitedSaves, onAwaitedSaves } from './awaited-saves';
import { finishSaving, isSaveExpected, onSaveExpected } from './files/editing/editor-sessions';
import { finishTexts, isTextSaveExpected, onTextSaveExpected } from './unsaved-texts/text-saves';

// Changes to edited files, fields that save themselves, tasks and settings are saved within a moment. This tells
// whether any such save is pending.

/** Whether any save is pending. */
export const isAnySaveExpected = () => isSaveExpected() || isTextSaveExpected() || awaitedSaves().length > 0;

/** Calls the listener when `isAnySaveExpected` may have changed. Returns a function that removes it. */
export function onAnySaveExpected(listener: () => void): () => void {
  const stops = [onSaveExpected(listener), onTextSaveExpected(listener), onAwaitedSaves(listener)];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Completes all pending saves. Returns null when there are none. */
export function finishAllSaves(): Promise<unknown> | null {
  const saves = [finishSaving(), finishTexts(), ...awaitedSaves()].filter((saving) => saving !== null);
  return saves.length > 0 ? Promise.all(saves) : null;
}
