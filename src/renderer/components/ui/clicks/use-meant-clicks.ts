import { areSame } from '@vorn/client-core/store/are-same';
import { type MouseEvent, useLayoutEffect, useRef } from 'react';
import { createSettling, tellIgnored } from '../../../keys/settled';

/**
 * Ignores clicks on what has just come or moved, since they were meant for what was there before. Clicks that a key or an
 * assistive tool makes always count.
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
      if (click.detail === 0) return;
      const row = (click.target as Element).closest<HTMLElement>('[data-place]')?.dataset.place;
      const change = changes.current.get(row) ?? changes.current.get(undefined);
      if (!change || change.isSettled(click)) return;
      click.stopPropagation();
      tellIgnored(click, 'what is there has just come or moved');
    },
  };
}
