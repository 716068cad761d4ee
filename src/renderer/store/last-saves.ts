import { awaitedSaves, onAwaitedSaves } from './awaited-saves';
import { finishSaving, isSaveExpected, onSaveExpected } from './files/editing/editor-sessions';
import { finishTexts, isTextSaveExpected, onTextSaveExpected } from './unsaved-texts/text-saves';

// Edited files, fields that save themselves, tasks and settings: what was done there is stored within a moment.

/** Whether some of it is on its way. */
export const isAnySaveExpected = () => isSaveExpected() || isTextSaveExpected() || awaitedSaves().length > 0;

/** The listener hears when that may have changed. Returns what removes it. */
export function onAnySaveExpected(listener: () => void): () => void {
  const stops = [onSaveExpected(listener), onTextSaveExpected(listener), onAwaitedSaves(listener)];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Ends all pending saves. Null: there are none. */
export function finishAllSaves(): Promise<unknown> | null {
  const saves = [finishSaving(), finishTexts(), ...awaitedSaves()].filter((saving) => saving !== null);
  return saves.length > 0 ? Promise.all(saves) : null;
}
