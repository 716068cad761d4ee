import { useEffect, useState } from 'react';
import { isWriting } from '../../keys/focused';
import { lostFocus } from '../../keys/lost-focus';
import { isMenuOpen, isWindowCovered, watchKeys } from '../../keys/window-keys';
import { isAmbiguous } from './held-digit';
import { useIsUnseen } from './unseen-prompt';

/** For this long after a prompt has come or gone, a key press may still be meant for what was there before. */
export const REST_MS = 500;

/** Says whether a key press or click is meant for the prompt. */
export interface SettledPrompt {
  /** True for a key that can only be meant for the prompt: pressed anew and alone, with nothing else focused. */
  isAnswerKey(press: KeyboardEvent): boolean;
  /**
   * True after half a second without a key press since the prompt came into view, or since the last key for something
   * else.
   */
  hearsKey(press: Pick<Event, 'timeStamp'>): boolean;
  /** A click that a key makes counts as the key. `useMeantClicks` ignores those of a pointer that come too early. */
  hearsClick(click: Pick<MouseEvent, 'timeStamp' | 'detail'>): boolean;
}

/**
 * A prompt takes the composer's place while people type and click, and what they meant for something else must not
 * answer it. Compares the times of the presses themselves, since a busy window handles them late.
 */
export function useSettledPrompt(promptId: string, isActive: boolean): SettledPrompt {
  const [watch] = useState(createWatch);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each prompt starts anew
  useEffect(() => (isActive ? watch.start() : undefined), [promptId, isActive, watch]);
  const isUnseen = useIsUnseen();
  return {
    ...watch.prompt,
    isAnswerKey: (press) => {
      const isForDraft = isUnseen || (isUnseen === false && isAmbiguous(press));
      return !isForDraft && isAnswerKey(press);
    },
  };
}

function createWatch() {
  let seenAt = Number.POSITIVE_INFINITY;
  let disturbedAt = 0;
  const isRested = (since: number, { timeStamp }: Pick<Event, 'timeStamp'>) => timeStamp - since >= REST_MS;
  const prompt: Omit<SettledPrompt, 'isAnswerKey'> = {
    hearsKey: (press) => isRested(Math.max(seenAt, disturbedAt), press),
    hearsClick: (click) => click.detail > 0 || prompt.hearsKey(click),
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

/** Ctrl and Cmd count, since what a shortcut opens, like the find bar, may take a moment to appear. */
const isForSomethingElse = ({ ctrlKey, metaKey }: KeyboardEvent) =>
  ctrlKey ||
  metaKey ||
  isWindowCovered() ||
  isMenuOpen() ||
  (isWriting() && !document.activeElement?.closest('[data-prompt]'));

/** Whether the focus is in a text field that has nothing to do with the thread's prompt. */
export const isWritingElsewhere = () => isWriting() && !document.activeElement?.closest('[data-draft]');

function isAnswerKey({ key, repeat, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
  const lost = lostFocus();
  if (lost === 'field' || (lost === 'button' && key === 'Enter')) return false;
  const focused = document.activeElement;
  const isFree = !focused || focused === document.body || focused.matches('main, [data-option]');
  return isFree && !repeat && !ctrlKey && !metaKey && !altKey && !shiftKey;
}
