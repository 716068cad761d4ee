import { useEffect } from 'react';
import { useStore } from '../store/app-store';
import { finishSaving, isSaveExpected, onSaveExpected } from '../store/files/editing/editor-sessions';
import { useAskBeforeLeaving } from './ask-before-leaving';

/** What was typed last is saved before the page goes. For files that nobody saves by themselves, the user is asked. */
export function useFinishEdits() {
  useAskBeforeLeaving(useStore(({ unsavedFileKeys }) => Object.keys(unsavedFileKeys).length > 0));
  useEffect(() => {
    const finishFirst = (event: BeforeUnloadEvent) => {
      if (!isSaveExpected()) return;
      event.preventDefault();
      void finishSaving();
    };
    addEventListener('beforeunload', finishFirst);
    const stopHolding = onSaveExpected((isExpected) => desktopBridge.holdWindow(isExpected));
    return () => {
      removeEventListener('beforeunload', finishFirst);
      stopHolding();
    };
  }, []);
}
