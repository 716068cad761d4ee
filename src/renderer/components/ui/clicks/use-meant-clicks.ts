import { type MouseEvent, useRef } from 'react';
import { SETTLE_MS, tellIgnored, timeOf, useSettled } from '../../../keys/settled';

/** What changes for this long after a click has been brought about by it, also where the gateway is far away. */
const OWN_MS = 2000;

/**
 * For places where a click ends, removes or sends something for good. Ignores clicks right after `place` has changed by
 * itself, since they were meant for what was there before. Clicks that a key or an assistive tool makes always count, and
 * so do those beside what `only` selects.
 */
export function useMeantClicks(place: string, only = '*') {
  const isSettled = useSettled(place);
  const countedAt = useRef(Number.NEGATIVE_INFINITY);
  return {
    onClickCapture(click: MouseEvent) {
      const pause = timeOf(click) - countedAt.current;
      const isNext = pause < OWN_MS && pause > SETTLE_MS / 2; // and no double click
      const isHarmless = click.detail === 0 || !(click.target as Element).closest(only);
      if (isHarmless || isNext || isSettled(click.nativeEvent)) {
        countedAt.current = timeOf(click);
      } else {
        click.stopPropagation();
        tellIgnored(click.nativeEvent, 'what is there has just come or moved');
      }
    },
  };
}
