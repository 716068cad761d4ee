import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { isKeyboardInUse, isWriting } from '../../keys/focused';
import { useStore } from '../../store/app-store';
import { moveToEnd } from './follow-draft';

/** Focuses a field, with the caret at the end. A field that has the focus keeps its caret, as does a hidden one. */
export function focusComposerAtEnd(box: HTMLTextAreaElement | null) {
  if (!box?.checkVisibility() || box === document.activeElement) return;
  box.focus({ preventScroll: true });
  moveToEnd(box);
}

/** The latest request that was there for a composer in view. A newer one is for the composer that appears with it. */
let latestServed = 0;

/**
 * Focuses the editor whenever the window asks for it. A composer that appears unasked leaves the focus to whoever writes
 * elsewhere. When a prompt gives its place back, the caret is where it was.
 */
export function useEditorFocus(editor: RefObject<HTMLTextAreaElement | null>, isActive: boolean, isHidden: boolean) {
  const wasHidden = useRef(isHidden);
  useLayoutEffect(() => {
    const isBack = wasHidden.current && !isHidden;
    wasHidden.current = isHidden;
    if (isBack && isActive && !isKeyboardInUse()) editor.current?.focus({ preventScroll: true });
  }, [editor, isActive, isHidden]);

  const requests = useStore((state) => state.chatComposerFocusGeneration);
  const served = useRef<number>(null);
  useEffect(() => {
    const isAsked = requests !== (served.current ?? latestServed);
    const isDue = isAsked || (served.current === null && !isWriting());
    served.current = requests;
    if (!isActive) return;
    latestServed = requests;
    if (isDue) focusComposerAtEnd(editor.current);
  }, [editor, isActive, requests]);
}
