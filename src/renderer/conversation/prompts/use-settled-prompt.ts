import { useEffect, useRef } from 'react';
import { watchKeys } from '../../keys/window-keys';

const REST_MS = 500;

/**
 * A prompt takes the composer's place while people type and click, and what they did there must not answer it. Returns
 * whether keys and clicks count: once the user has seen the prompt, and let the keyboard rest, for half a second.
 */
export function useSettledPrompt(promptId: string, isActive: boolean): () => boolean {
  const isSettled = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each prompt starts anew
  useEffect(() => {
    isSettled.current = false;
    if (!isActive) return;
    let timer: ReturnType<typeof setTimeout>;
    const waitForRest = () => {
      clearTimeout(timer);
      timer = setTimeout(() => {
        isSettled.current = true;
        unwatch();
      }, REST_MS);
    };
    const unwatch = watchKeys({ onPress: waitForRest });
    waitForRest();
    return () => {
      clearTimeout(timer);
      unwatch();
    };
  }, [promptId, isActive]);
  return () => isSettled.current;
}

/** A press that can only be meant for the prompt: new, without another key, and with nothing else focused. */
export function isAnswerKey({ repeat, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
  const focused = document.activeElement;
  const isFree = !focused || focused === document.body || focused.matches('main, [data-option]');
  return isFree && !repeat && !ctrlKey && !metaKey && !altKey && !shiftKey;
}

/** Whether the user writes somewhere, and not in a field that is hidden by now. */
export function isWriting(): boolean {
  const focused = document.activeElement;
  const isField = focused instanceof HTMLElement && (focused.isContentEditable || focused.matches('input, textarea'));
  return isField && focused.checkVisibility();
}
