import type { RefObject } from 'react';
import { isNothingFocused } from '../../keys/focused';
import { useWindowKeys } from '../../keys/use-window-keys';
import { type ComposerPlace, steerTopQueuedMessage } from '../../store/composer/send-message';
import { focusAtEnd } from './use-editor-focus';

/** Sends what people type while nothing has the focus to the composer in view. */
export function useTypingCapture(
  editor: RefObject<HTMLTextAreaElement | null>,
  { slot, threadId }: ComposerPlace,
  enabled: boolean,
) {
  useWindowKeys(
    'typing',
    ({ key, ctrlKey, metaKey, altKey, shiftKey }) => {
      if (ctrlKey || metaKey || altKey || !isNothingFocused() || !editor.current?.checkVisibility()) return false;
      if (key === 'Enter') return !shiftKey && threadId !== null && steerTopQueuedMessage(threadId, slot);
      if ([...key].length === 1) focusAtEnd(editor.current);
      return false; // the letter itself goes to the editor, which has the focus by now
    },
    { enabled },
  );
}
