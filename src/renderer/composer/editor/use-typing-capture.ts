import type { RefObject } from 'react';
import { isControlFocused, isNothingFocused } from '../../keys/focused';
import { lostFocus } from '../../keys/lost-focus';
import { useWindowKeys } from '../../keys/use-window-keys';
import { type ComposerPlace, steerTopQueuedMessage } from '../../store/composer/send-message';
import { focusAtEnd } from './use-editor-focus';

/**
 * Sends what people type to the composer in view, unless a text field or a button has the focus. A link has it after a
 * click, and takes no letters.
 */
export function useTypingCapture(
  editor: RefObject<HTMLTextAreaElement | null>,
  { slot, threadId }: ComposerPlace,
  enabled: boolean,
) {
  useWindowKeys(
    'typing',
    ({ key, ctrlKey, metaKey, altKey, shiftKey }) => {
      if (ctrlKey || metaKey || altKey || !editor.current?.checkVisibility()) return false;
      const lost = lostFocus();
      if (lost === 'field') return false; // whoever was writing there may not have noticed yet
      const isFree = isNothingFocused();
      if (key === 'Enter') {
        return isFree && !lost && !shiftKey && threadId !== null && steerTopQueuedMessage(threadId, slot);
      }
      const isForEditor = isFree || (key !== ' ' && !isControlFocused());
      if (isForEditor && [...key].length === 1) focusAtEnd(editor.current);
      return false; // the letter itself goes to the editor, which has the focus by now
    },
    { enabled },
  );
}
