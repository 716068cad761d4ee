import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { GROW_MS, MORPH_IN_MS, MORPH_OUT_MS, spawnSpan } from './fan-out';

const SLACK_MS = 50;

/** An orb that comes into view while the row is at rest, as when a device goes online. */
export interface Arrival {
  order: number;
  /** How many orbs arrive together. */
  total: number;
  /** Whether the orb is still hidden under the badge. */
  isParked: boolean;
  /** Whether it replaces the badge, which is no longer needed. */
  fades: boolean;
}

const NONE: ReadonlyMap<string, Arrival> = new Map();

/** Returns the orbs that are arriving, and the number on a badge that is fading out, or 0. */
export function useArrivals(shownIds: readonly string[], hiddenCount: number, isFolded: boolean) {
  const [arrivals, setArrivals] = useState(NONE);
  const [ghostCount, setGhostCount] = useState(0);
  const last = useRef<{ shownIds: readonly string[]; hiddenCount: number }>(null);
  const timers = useRef(new Set<ReturnType<typeof setTimeout>>());
  useEffect(() => () => timers.current.forEach(clearTimeout), []);
  const after = (delay: number, act: () => void) => timers.current.add(setTimeout(act, delay));

  const change = (ids: readonly string[], next: (arrival: Arrival) => Arrival | null) =>
    setArrivals((before) => {
      const changed = new Map(before);
      for (const id of ids) {
        const arrival = before.get(id);
        const replaced = arrival && next(arrival);
        if (replaced) changed.set(id, replaced);
        else changed.delete(id);
      }
      return changed;
    });

  const onRoster = useEffectEvent(() => {
    const before = last.current;
    last.current = { shownIds, hiddenCount };
    if (!before || !isFolded) return;
    const added = shownIds.filter((id) => !before.shownIds.includes(id) && !arrivals.has(id));
    if (added.length === 0) return;

    const isBadgeConsumed = before.hiddenCount > 0 && hiddenCount === 0;
    if (isBadgeConsumed) {
      setGhostCount(before.hiddenCount);
      after(MORPH_OUT_MS + SLACK_MS, () => setGhostCount(0));
    }
    const total = added.length;
    const parked = added.map((id, order): [string, Arrival] => [
      id,
      { order, total, isParked: true, fades: isBadgeConsumed && order === total - 1 },
    ]);
    setArrivals(new Map([...arrivals, ...parked]));
  });
  const shown = shownIds.join('|');
  // biome-ignore lint/correctness/useExhaustiveDependencies: these say when, and the event reads them
  useLayoutEffect(() => onRoster(), [shown, hiddenCount, isFolded]);

  const setOff = useEffectEvent((ids: readonly string[]) => {
    document.body.getBoundingClientRect(); // forces a layout, so that the orbs start from their present places
    change(ids, (arrival) => ({ ...arrival, isParked: false }));
    after(spawnSpan(ids.length) + Math.max(GROW_MS, MORPH_IN_MS) + SLACK_MS, () => change(ids, () => null));
  });
  useLayoutEffect(() => {
    const parked = [...arrivals].flatMap(([id, { isParked }]) => (isParked ? [id] : []));
    if (parked.length > 0) setOff(parked);
  }, [arrivals]);
  return { arrivals, ghostCount };
}
