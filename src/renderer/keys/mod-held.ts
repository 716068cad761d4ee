import { useSyncExternalStore } from 'react';
import { watchKeys } from './window-keys';

/** Longer than people hold the key to type a shortcut. */
const MOD_HELD_SHOW_DELAY_MS = 1000;

let held = false;
let showTimer: ReturnType<typeof setTimeout> | undefined;
let stopWatching: (() => void) | undefined;
const subscribers = new Set<() => void>();

/** Whether the key that begins the platform's shortcuts has been held for a second. The window then shows its shortcuts. */
export const useModHeld = (): boolean => useSyncExternalStore(subscribe, () => held);

function subscribe(notify: () => void): () => void {
  stopWatching ??= watchKeys({
    onPress: (event) => isModDown(event) && arm(),
    onRelease: (event) => !isModDown(event) && disarm(),
    onWindowLeft: disarm,
  });
  subscribers.add(notify);
  return () => {
    subscribers.delete(notify);
    if (subscribers.size > 0) return;
    stopWatching?.();
    stopWatching = undefined;
    disarm();
  };
}

const isModDown = ({ metaKey, ctrlKey }: KeyboardEvent) => (desktopBridge.platform === 'darwin' ? metaKey : ctrlKey);

function arm() {
  if (held) return;
  showTimer ??= setTimeout(() => setHeld(true), MOD_HELD_SHOW_DELAY_MS);
}

function disarm() {
  clearTimeout(showTimer);
  showTimer = undefined;
  setHeld(false);
}

function setHeld(value: boolean) {
  if (held === value) return;
  held = value;
  for (const notify of subscribers) notify();
}
