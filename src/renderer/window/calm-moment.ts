import { isTextBegun } from '../keys/focused';
import { isMenuOpen, isWindowCovered, watchKeys } from '../keys/window-keys';

/** How long there must be no input. People pause for less before the next word or click. */
const CALM_MS = 2000;
const POINTER_EVENTS = ['pointerdown', 'pointermove', 'wheel'];

/**
 * For dialogs that open by themselves: calls back once the user has paused, with no dialog, menu or half-written text
 * in the window. The new dialog then gets no key or click that was meant for something else. Returns what ends the
 * wait.
 */
export function atCalmMoment(act: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(check, CALM_MS);
  };
  const check = () => {
    if (!document.hasFocus() || isWindowCovered() || isMenuOpen() || isTextBegun()) return wait();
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
