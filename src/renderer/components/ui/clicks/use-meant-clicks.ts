import { areSame } from '@vorn/client-core/store/are-same';
import { type MouseEvent, useLayoutEffect, useRef } from 'react';
import { createSettling, tellIgnored } from '../../../keys/settled';
import { isFirstClick, takesEachClick } from './double-clicks';

/**
 * Ignores clicks on what has just come or moved, since they were meant for what was there before. Of a double click, only
 * the first counts. Clicks that a key or an assistive tool makes always count.
 *
 * `rows` names what stands there, beginning at the end that stays in its place. Where the elements have these names in
 * `data-place`, those before a change take clicks at once.
 */
export function useMeantClicks(rows: readonly string[]) {
  const before = useRef<readonly string[]>([]);
  const changes = useRef(new Map<string | undefined, ReturnType<typeof createSettling>>());
  useLayoutEffect(() => {
    if (areSame(before.current, rows)) return;
    const change = createSettling();
    change.start();
    const known = changes.current;
    changes.current = new Map(
      rows.map((row, place) => [row, (before.current[place] === row && known.get(row)) || change]),
    );
    changes.current.set(undefined, change);
    before.current = rows;
  });
  return {
    onClickCapture(click: MouseEvent) {
      if (click.detail === 0 || takesEachClick(click)) return;
      const row = (click.target as Element).closest<HTMLElement>('[data-place]')?.dataset.place;
      const change = changes.current.get(row) ?? changes.current.get(undefined);
      const isSettled = !change || change.isSettled(click);
      if (!isSettled) tellIgnored(click, 'what is there has just come or moved');
      if (!isSettled || !isFirstClick(click)) click.stopPropagation();
    },
  };
}
