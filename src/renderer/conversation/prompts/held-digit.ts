import { useEffect, useEffectEvent, useRef } from 'react';
import { currentWriting } from '../../keys/last-writing';
import { watchKeys } from '../../keys/window-keys';

/** The longest time between two letters of somebody who types a word. */
const NEXT_LETTER_MS = 500;

/** Whether the press may be an answer as well as the beginning of the next message. */
export const isAmbiguous = ({ key, isTrusted }: KeyboardEvent) =>
  isTrusted && /^\d$/.test(key) && currentWriting()?.isAnswer === false;

/**
 * Returns what holds an ambiguous digit back for a moment. If the user types on, `write` gets it. Otherwise it is pressed
 * once more by code, which is not ambiguous, and the prompt may take it.
 */
export function useHeldDigit(isEnabled: boolean, write: (digit: string) => void) {
  const held = useRef<KeyboardEvent>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const pressAgain = () => {
    if (!held.current) return;
    const { key, timeStamp } = held.current;
    held.current = null;
    const press = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    Object.defineProperty(press, 'timeStamp', { value: timeStamp }); // it must not be too early for the prompt
    document.activeElement?.dispatchEvent(press);
  };
  const wait = () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(pressAgain, NEXT_LETTER_MS);
  };
  const onNextPress = useEffectEvent(({ key, isTrusted, ctrlKey, metaKey }: KeyboardEvent) => {
    if (!held.current || !isTrusted) return;
    if (/^(Shift|AltGraph|CapsLock|Dead)$/.test(key)) return wait();
    clearTimeout(timer.current);
    const isWritten = [...key].length === 1 || key === 'Backspace'; // which takes the digit back
    if (!isWritten || ctrlKey || metaKey) return pressAgain();
    const digit = held.current.key;
    held.current = null;
    write(digit);
  });
  useEffect(() => {
    if (!isEnabled) return;
    const unwatch = watchKeys({ onPress: (press) => onNextPress(press) });
    return () => {
      unwatch();
      clearTimeout(timer.current);
      held.current = null;
    };
  }, [isEnabled]);

  return (digit: KeyboardEvent) => {
    held.current = digit;
    wait();
    return true;
  };
}
