import {
  createContext,
  type KeyboardEvent as KeyPress,
  type PointerEvent,
  type SyntheticEvent,
  useContext,
  useEffect,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { isNothingFocused } from '../../keys/focused';
import { lostFocus } from '../../keys/lost-focus';
import { useWindowKeys } from '../../keys/use-window-keys';
import { watchKeys } from '../../keys/window-keys';
import { useStore } from '../../store/app-store';

/** The longest pause of somebody who is still writing their message. */
const PAUSE_MS = 5000;
/** How far the pointer may move between two keys by itself, since typing shakes the desk. */
const SHAKE_PX = 5;

/** True while the user writes on and hasn't noticed the prompt. All their keys but Escape are then for their draft. */
export const UnseenPrompt = createContext(false);

export const useIsUnseen = () => useContext(UnseenPrompt);

interface Place {
  /** The composer key of the thread. */
  slot: string;
  hasPrompt: boolean;
  isActive: boolean;
}

/**
 * Tells whether the user writes on although a prompt has taken the composer's place, until the pointer moves over the
 * prompt or Tab is pressed. The composer must stay mounted as long: it has the focus, and takes what they write.
 */
export function useUnseenPrompt({ slot, hasPrompt, isActive }: Place) {
  const [writing] = useState(followWriting);
  const [isUnseen, setIsUnseen] = useState(false);
  const [hadPrompt, setHadPrompt] = useState(hasPrompt);
  if (hasPrompt !== hadPrompt) {
    setHadPrompt(hasPrompt);
    setIsUnseen(hasPrompt && isActive && writing.isUnderWay());
  } else if (isUnseen && !isActive) setIsUnseen(false);

  const see = () => {
    writing.end();
    if (!isUnseen) return;
    setIsUnseen(false);
    const { inputDraft, setInputDraft } = useStore.getState();
    setInputDraft(slot, inputDraft(slot).replace(/\n+$/, '')); // an Enter that was meant for the prompt
  };

  const isOpen = hasPrompt && isActive;
  useWindowKeys(
    'typing',
    (press) => {
      const { inputDraft, requestChatComposerFocus } = useStore.getState();
      if (!isNothingFocused() || lostFocus() === 'field' || !isForDraft(press, inputDraft(slot))) return false;
      flushSync(() => {
        setIsUnseen(true);
        requestChatComposerFocus();
      });
      return false; // the letter itself goes to the composer, which has the focus by now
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
    composerProps: writing.composerProps,
    promptProps: {
      onPointerMove({ movementX, movementY }: PointerEvent) {
        shaken.current += Math.abs(movementX) + Math.abs(movementY);
        if (shaken.current > SHAKE_PX) see();
      },
      onPointerDown: see,
    },
  };
}

/** Follows the user's writing in a composer, which gets the returned props. */
function followWriting() {
  let field: EventTarget | null = null;
  let wroteAt = Number.NEGATIVE_INFINITY;
  let isComposing = false;
  const go = ({ target }: SyntheticEvent) => {
    field = target;
    wroteAt = performance.now();
  };
  return {
    /** False once the text has been sent. */
    isUnderWay() {
      const isEmpty = field instanceof HTMLTextAreaElement && field.value === '';
      return isComposing || (performance.now() - wroteAt < PAUSE_MS && !isEmpty);
    },
    end() {
      isComposing = false;
      wroteAt = Number.NEGATIVE_INFINITY;
    },
    composerProps: {
      onInput: go,
      onKeyDown: (press: KeyPress) => press.repeat && go(press), // people hold Space to dictate
      onCompositionStart() {
        isComposing = true;
      },
      onCompositionEnd() {
        isComposing = false;
      },
    },
  };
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
