import { useEffect, useState } from 'react';
import { isWriting } from '../../keys/focused';
import { isMenuOpen, isWindowCovered, watchKeys } from '../../keys/window-keys';

/** So long a prompt that has come or gone takes no key that was meant for something else. */
export const REST_MS = 500;

/** Whether a press or click is meant for the prompt. */
export interface SettledPrompt {
  /** The keyboard has rested for half a second since the user saw the prompt, and since they wrote elsewhere. */
  hearsKey(press: Pick<Event, 'timeStamp'>): boolean;
  /** The user has seen the prompt for half a second. Of two clicks, the first may have closed what lay over it. */
  hearsClick(click: Pick<MouseEvent, 'timeStamp' | 'detail'>): boolean;
}

/**
 * A prompt takes the composer's place while people type and click, and what they did there must not answer it. Counts
 * from when they pressed, since a busy window hears of it later.
 */
export function useSettledPrompt(promptId: string, isActive: boolean): SettledPrompt {
  const [watch] = useState(createWatch);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each prompt starts anew
  useEffect(() => (isActive ? watch.start() : undefined), [promptId, isActive, watch]);
  return watch.prompt;
}

function createWatch() {
  let seenAt = Number.POSITIVE_INFINITY;
  let disturbedAt = 0;
  const isRested = (since: number, { timeStamp }: Pick<Event, 'timeStamp'>) => timeStamp - since >= REST_MS;
  const prompt: SettledPrompt = {
    hearsKey: (press) => isRested(Math.max(seenAt, disturbedAt), press),
    hearsClick: (click) =>
      click.detail === 0 ? prompt.hearsKey(click) : click.detail === 1 && isRested(seenAt, click),
  };
  return {
    prompt,
    start() {
      const onFocus = () => {
        disturbedAt = performance.now(); // what the user typed in another application may go on here
      };
      const frame = requestAnimationFrame((time) => {
        seenAt = time; // there is no frame while the window is hidden
      });
      const unwatch = watchKeys({
        onPress(press) {
          if (!prompt.hearsKey(press) || isForSomethingElse(press)) disturbedAt = press.timeStamp;
        },
      });
      addEventListener('focus', onFocus);
      return () => {
        seenAt = Number.POSITIVE_INFINITY;
        cancelAnimationFrame(frame);
        unwatch();
        removeEventListener('focus', onFocus);
      };
    },
  };
}

/** What a shortcut opens, like the find bar, may take a moment to come. */
const isForSomethingElse = ({ ctrlKey, metaKey }: KeyboardEvent) =>
  ctrlKey ||
  metaKey ||
  isWindowCovered() ||
  isMenuOpen() ||
  (isWriting() && !document.activeElement?.closest('[data-prompt]'));

/** A press that can only be meant for the prompt: new, without another key, and with nothing else focused. */
export function isAnswerKey({ repeat, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
  const focused = document.activeElement;
  const isFree = !focused || focused === document.body || focused.matches('main, [data-option]');
  return isFree && !repeat && !ctrlKey && !metaKey && !altKey && !shiftKey;
}
