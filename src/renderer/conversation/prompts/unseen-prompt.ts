import { createContext, type PointerEvent, useContext, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { isControlFocused, isNothingFocused } from '../../keys/focused';
import { currentWriting, forgetWriting } from '../../keys/last-writing';
import { lostFocus } from '../../keys/lost-focus';
import { useWindowKeys } from '../../keys/use-window-keys';
import { isMenuOpen, isWindowCovered, watchKeys } from '../../keys/window-keys';
import { useStore } from '../../store/app-store';
import { isAmbiguous, useHeldDigit } from './held-digit';

/** How far the pointer may move between two keys by itself, since typing shakes the desk. */
const SHAKE_PX = 5;

/**
 * True while the user writes on, or is at a dialog or menu, and hasn't noticed the prompt. All their keys but Escape are
 * then for their draft. Null where there is none, as in the inbox.
 */
export const UnseenPrompt = createContext<boolean | null>(null);

export const useIsUnseen = () => useContext(UnseenPrompt);

interface Place {
  /** The composer key of the thread. */
  slot: string;
  promptId?: string;
  isActive: boolean;
}

/**
 * Tells whether the user goes on with something else although a prompt has taken the composer's place, until the pointer
 * moves over the prompt or Tab is pressed. The composer must stay mounted as long: it takes what they write, and a dialog
 * or menu that it has opened would close with it, under their hands.
 */
export function useUnseenPrompt({ slot, promptId, isActive }: Place) {
  const [isUnseen, setIsUnseen] = useState(false);
  const [last, setLast] = useState({ promptId, isActive });
  const isOpen = isActive && promptId !== undefined;
  if (promptId !== last.promptId || isActive !== last.isActive) {
    setLast({ promptId, isActive });
    const hasComeInView = promptId !== last.promptId && last.isActive; // else the user has just gone to it
    const isBusy = () => isAtText() || isWindowCovered() || isMenuOpen();
    setIsUnseen(isOpen && (isUnseen || (hasComeInView && isBusy())));
  }

  const see = () => {
    forgetWriting();
    if (!isUnseen) return;
    setIsUnseen(false);
    const { inputDraft, setInputDraft } = useStore.getState();
    setInputDraft(slot, inputDraft(slot).replace(/\n+$/, '')); // an Enter that was meant for the prompt
  };

  /** The letter itself goes to the composer, which has the focus by then. */
  const beginWriting = () =>
    flushSync(() => {
      setIsUnseen(true);
      useStore.getState().requestChatComposerFocus();
    });

  const holdDigit = useHeldDigit(isOpen, (digit) => {
    useStore.getState().setInputDraft(slot, digit);
    beginWriting();
  });
  /** Space scrolls, but before a letter it also belongs to the text. */
  const isAfterSpace = useRef(false);
  useWindowKeys(
    'typing',
    (press) => {
      const lost = lostFocus();
      if (isControlFocused() || lost === 'field') return false;
      const { inputDraft, setInputDraft } = useStore.getState();
      const draft = inputDraft(slot);
      if (draft === '' && isAmbiguous(press)) return holdDigit(press);
      const isRefused = lost === 'button' && press.key === 'Enter'; // the card then says how to answer
      if (isRefused || isForDraft(press, draft)) {
        if (isAfterSpace.current && /\S$/.test(draft)) setInputDraft(slot, `${draft} `);
        beginWriting();
      }
      isAfterSpace.current = press.key === ' ';
      return isRefused;
    },
    { enabled: isOpen },
  );
  useWindowKeys(
    'prompt',
    ({ key, ctrlKey, metaKey, altKey }) => {
      const isTab = key === 'Tab' && !ctrlKey && !metaKey && !altKey;
      if (isTab || key === 'Escape') see();
      return isTab && (isNothingFocused() || document.activeElement?.closest('[data-draft]') !== null);
    },
    { enabled: isOpen && isUnseen },
  );

  const shaken = useRef(0);
  useEffect(() => {
    if (!isUnseen) return;
    return watchKeys({
      onPress() {
        shaken.current = 0;
      },
    });
  }, [isUnseen]);

  return {
    isUnseen,
    promptProps: {
      onPointerMove({ movementX, movementY }: PointerEvent) {
        shaken.current += Math.abs(movementX) + Math.abs(movementY);
        if (shaken.current > SHAKE_PX) see();
      },
      onPointerDown: see,
    },
  };
}

/** Whether the user is in the middle of a text. Once it is sent, its field is empty or gone. */
function isAtText(): boolean {
  const field = currentWriting()?.field;
  const isEmpty = field instanceof HTMLTextAreaElement && field.value === '';
  return !isEmpty && Boolean(field?.checkVisibility());
}

/** Whether the press begins a text, or goes on with the draft if there is one. */
function isForDraft(press: KeyboardEvent, draft: string) {
  const { key, repeat, ctrlKey, metaKey, altKey } = press;
  const isLetter = [...key].length === 1;
  if (repeat) return false; // the key was first pressed for something else
  if (press.getModifierState('AltGraph')) return isLetter;
  if (ctrlKey || metaKey) return key.toLowerCase() === 'v' && !altKey;
  if (/^(\d|Backspace)$/.test(key)) return draft !== '';
  return isLetter && key !== ' ' && !altKey; // Space scrolls
}
