import { type RefObject, useEffect, useRef } from 'react';
import { isWriting } from '../../keys/focused';
import { useStore } from '../../store/app-store';
import { forgetEdits, moveToEnd } from './follow-draft';

/** Whoever comes back goes on at the end; whoever is there stays where they are. */
export function focusAtEnd(box: HTMLTextAreaElement | null) {
  if (!box || box === document.activeElement) return;
  box.focus({ preventScroll: true });
  moveToEnd(box);
}

/** A composer that appears takes the focus unless somebody writes elsewhere, and later whenever the window asks for it. */
export function useEditorFocus(editor: RefObject<HTMLTextAreaElement | null>, isActive: boolean) {
  const requests = useStore((state) => state.chatComposerFocusGeneration);
  const served = useRef<number>(null);
  useEffect(() => {
    const isDue = served.current === null ? !isWriting() : served.current !== requests;
    served.current = requests;
    if (isActive && isDue) focusAtEnd(editor.current);
  }, [editor, isActive, requests]);
  // The window has one history of edits: undoing in another field would go on here, where nobody sees it.
  useEffect(() => {
    if (!isActive && editor.current) forgetEdits(editor.current);
  }, [editor, isActive]);
}
