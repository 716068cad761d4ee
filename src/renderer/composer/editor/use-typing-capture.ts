import type { RefObject } from 'react';
import { isControlFocused, isNothingFocused } from '../../keys/focused';
import { useWindowKeys } from '../../keys/use-window-keys';
import { useStore } from '../../store/app-store';
import { type ComposerPlace, steerTopQueuedMessage } from '../../store/composer/sent-messages';
import { focusComposerAtEnd } from './use-editor-focus';

interface TypingCaptureOptions {
  isActive: boolean;
  /** Present while a prompt hides the editor. Shows it, with the focus. */
  onReveal?: () => void;
}

/**
 * Sends what people type to the composer in view, unless a text field or a button has the focus. A link has it after a
 * click, and takes no letters.
 */
export function useTypingCapture(
  editor: RefObject<HTMLTextAreaElement | null>,
  { slot, threadId }: ComposerPlace,
  { isActive, onReveal }: TypingCaptureOptions,
) {
  useWindowKeys(
    'typing',
    (press) => {
      const { key, ctrlKey, metaKey, altKey, shiftKey, repeat } = press;
      const isShortcut = (ctrlKey || metaKey || altKey) && !press.getModifierState('AltGraph');
      if (isShortcut || !(onReveal || editor.current?.checkVisibility())) return false;
      const isFree = isNothingFocused();
      if (key === 'Enter') {
        return isFree && !onReveal && !shiftKey && threadId !== null && steerTopQueuedMessage(threadId, slot);
      }
      // Beside a prompt, Space scrolls, but it also goes on with a text.
      const isSpaceForText = isFree && (!onReveal || useStore.getState().inputDraft(slot) !== '');
      const isForEditor = key === ' ' ? isSpaceForText : isFree || !isControlFocused();
      if (!isForEditor || [...key].length !== 1 || (onReveal && repeat)) return false;
      if (onReveal) onReveal();
      else focusComposerAtEnd(editor.current);
      return false; // the letter itself goes to the editor, which has the focus by now
    },
    { enabled: isActive },
  );
}
