import { isMenuOpen, isWindowCovered, watchKeys } from '../keys/window-keys';

/** Longer than the pause before the next word or click. */
const CALM_MS = 2000;
const POINTER_EVENTS = ['pointerdown', 'pointermove', 'wheel'];

/**
 * For a dialog that nobody asked for: calls back once the person is at nothing that it would interrupt, so that it gets
 * no key and no click that was meant for something else. Returns what ends the wait.
 */
export function atCalmMoment(act: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(check, CALM_MS);
  };
  const check = () => {
    if (!document.hasFocus() || isWindowCovered() || isMenuOpen() || isWriting()) return wait();
    stop();
    act();
  };
  const unwatchKeys = watchKeys({ onPress: wait, onRelease: wait });
  for (const type of POINTER_EVENTS) addEventListener(type, wait, { capture: true, passive: true });
  const stop = () => {
    clearTimeout(timer);
    unwatchKeys();
    for (const type of POINTER_EVENTS) removeEventListener(type, wait, { capture: true });
  };
  wait();
  return stop;
}

/** Whether there is text in the field that has the focus: the person may only be thinking. */
function isWriting(): boolean {
  const { activeElement: focused } = document;
  if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) return focused.value !== '';
  return focused instanceof HTMLElement && focused.isContentEditable && focused.textContent !== '';
}
