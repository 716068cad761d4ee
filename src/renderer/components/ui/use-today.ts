import { useSyncExternalStore } from 'react';

/** Timers stand still while the machine sleeps, which may be over midnight. */
const LOOK_EVERY_MS = 60_000;

/** The day that it is. At midnight, what says "Today" or "Tomorrow" is drawn again. */
export const useToday = () => useSyncExternalStore(subscribe, () => new Date().toDateString());

function subscribe(onChange: () => void) {
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    const midnight = new Date().setHours(24, 0, 0, 0);
    timer = setTimeout(
      () => {
        onChange();
        wait();
      },
      Math.min(LOOK_EVERY_MS, midnight - Date.now()),
    );
  };
  wait();
  return () => clearTimeout(timer);
}
