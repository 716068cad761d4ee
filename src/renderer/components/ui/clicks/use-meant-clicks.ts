import type { MouseEvent } from 'react';
import { tellIgnored, useSettled } from '../../../keys/settled';

/**
 * For what moves by itself, where a click ends something for good. Ignores clicks right after `place` has changed, since
 * they were meant for what was there before. Clicks that a key or an assistive tool makes always count, and so do those
 * beside what `only` selects.
 */
export function useMeantClicks(place: unknown, only: string) {
  const isSettled = useSettled(place);
  return {
    onClickCapture(click: MouseEvent) {
      if (click.detail === 0 || !(click.target as Element).closest(only) || isSettled(click.nativeEvent)) return;
      click.stopPropagation();
      tellIgnored(click.nativeEvent, 'what is there has just come or moved');
    },
  };
}
