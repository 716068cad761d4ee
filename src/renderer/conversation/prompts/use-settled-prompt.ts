import { useEffect, useRef } from 'react';
import { watchKeys } from '../../keys/window-keys';

const REST_MS = 500;

/**
 * A prompt takes the composer's place while people type and click, and what they did there must not answer it. Returns
 * whether clicks count, after half a second, and whether keys do, once the keyboard has rested for as long.
 */
export function useSettledPrompt(promptId: string) {
  const settled = useRef({ clicks: false, keys: false });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each prompt starts anew
  useEffect(() => {
    const state = { clicks: false, keys: false };
    settled.current = state;
    const forClicks = setTimeout(() => {
      state.clicks = true;
    }, REST_MS);
    let forKeys: ReturnType<typeof setTimeout>;
    const rest = () => {
      clearTimeout(forKeys);
      if (state.keys) return;
      forKeys = setTimeout(() => {
        state.keys = true;
      }, REST_MS);
    };
    rest();
    const unwatch = watchKeys({ onPress: rest });
    return () => {
      clearTimeout(forClicks);
      clearTimeout(forKeys);
      unwatch();
    };
  }, [promptId]);
  return settled;
}

/** A press that can only be meant for the prompt: new, without another key, and with nothing else focused. */
export function isAnswerKey(event: KeyboardEvent, card: Element | null): boolean {
  const { repeat, ctrlKey, metaKey, altKey, shiftKey } = event;
  const focused = document.activeElement;
  const isFree = !focused || focused === document.body || focused.matches('main') || isOptionOf(focused, card);
  return !repeat && !ctrlKey && !metaKey && !altKey && !shiftKey && isFree;
}

const isOptionOf = (element: Element, card: Element | null) =>
  element.hasAttribute('data-option') && Boolean(card?.contains(element));

export const isTextField = (element: Element | null) => element?.matches('input, textarea, [contenteditable]');
