import { finishSaving, isSaveExpected, onSaveExpected } from './files/editing/editor-sessions';
import { finishTexts, isTextSaveExpected, onTextSaveExpected } from './unsaved-texts/text-saves';

// Edited files, and fields that save themselves: what was typed there is stored within a moment.

/** Whether something that was typed is on its way. */
export const isAnySaveExpected = () => isSaveExpected() || isTextSaveExpected();

/** The listener hears when that may have changed. Returns what removes it. */
export function onAnySaveExpected(listener: () => void): () => void {
  const stops = [onSaveExpected(listener), onTextSaveExpected(listener)];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Ends all pending saves. Null: there are none. */
export function finishAllSaves(): Promise<unknown> | null {
  const saves = [finishSaving(), finishTexts()].filter((saving) => saving !== null);
  return saves.length > 0 ? Promise.all(saves) : null;
}
