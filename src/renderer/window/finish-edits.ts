import { useEffect } from 'react';
import type { AppState } from '../store/app-state';
import { useStore } from '../store/app-store';
import { finishAllSaves, isAnySaveExpected, onAnySaveExpected } from '../store/last-saves';
import { useAskBeforeLeaving } from './ask-before-leaving';

/**
 * Saves the latest edits before the page closes. Asks the user first about files that don't save themselves, and about
 * texts that could not be saved.
 */
export function useFinishEdits() {
  useAskBeforeLeaving(useStore(hasUnsaved));
  useEffect(() => {
    const finishFirst = (event: BeforeUnloadEvent) => {
      if (!isAnySaveExpected()) return;
      event.preventDefault();
      setTimeout(() => void finishAllSaves()); // a save that ended at once would no longer hold the window
    };
    addEventListener('beforeunload', finishFirst);
    const stopHolding = onAnySaveExpected(() => desktopBridge.holdWindow(isAnySaveExpected()));
    return () => {
      removeEventListener('beforeunload', finishFirst);
      stopHolding();
    };
  }, []);
}

const hasUnsaved = ({ unsavedFileKeys, unsavedTexts }: AppState) =>
  Object.keys(unsavedFileKeys).length > 0 || Object.values(unsavedTexts).some(({ state }) => state !== 'draft');
