import { type RefObject, useEffect, useRef } from 'react';
import { isWriting } from '../../keys/focused';
import { hasJustActed, lostFocus } from '../../keys/lost-focus';
import { useStore } from '../../store/app-store';
import { forgetEdits, moveToEnd } from './follow-draft';

/** Focuses a field, with the caret at the end. A field that has the focus keeps its caret. */
export function focusAtEnd(box: HTMLTextAreaElement | null) {
  if (!box || box === document.activeElement) return;
  box.focus({ preventScroll: true });
  moveToEnd(box);
}

/**
 * Focuses the editor when the composer appears, unless the user writes elsewhere, and whenever the window asks for it.
 * After a field has vanished under the user's hands, their next letters are still meant for it, and not for the agent,
 * until they go elsewhere themselves.
 */
export function useEditorFocus(editor: RefObject<HTMLTextAreaElement | null>, isActive: boolean) {
  const requests = useStore((state) => state.chatComposerFocusGeneration);
  const served = useRef<number>(null);
  useEffect(() => {
    const isDue = served.current === null ? !isWriting() : served.current !== requests;
    served.current = requests;
    if (isActive && isDue && (lostFocus() !== 'field' || hasJustActed())) focusAtEnd(editor.current);
  }, [editor, isActive, requests]);
  // All fields share one history of edits: undoing in another one would go on in this one, unseen.
  useEffect(() => {
    if (!isActive && editor.current) forgetEdits(editor.current);
  }, [editor, isActive]);
}
