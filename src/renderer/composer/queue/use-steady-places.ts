import { areSame } from '@vorn/client-core/store/are-same';
import { useCallback, useState } from 'react';

/**
 * Returns the ids of a list in their places. The list is aligned to its bottom, and `room` rows fit without scrolling.
 * While the places are held, no row moves under the pointer: a removed row leaves its place empty where others would
 * move, and new rows come last.
 */
export function useSteadyPlaces(ids: readonly string[], room: number) {
  const [held, setHeld] = useState<readonly string[] | null>(null);
  const places = held ? keepPlaces(held, ids, room) : ids;
  if (held && places.length === 0) setHeld(null);
  else if (held && !areSame(held, places)) setHeld(places);
  return {
    places,
    hold: () => setHeld((before) => before ?? ids),
    letGo: useCallback(() => setHeld(null), []),
    /** Moves a row to another of the held places, since the user asked for it. */
    move: (id: string, to: number) => setHeld((before) => before && withMoved(before, id, to)),
  };
}

function keepPlaces(held: readonly string[], ids: readonly string[], room: number): readonly string[] {
  if (ids.length === 0) return ids;
  const places = [...held, ...ids.filter((id) => !held.includes(id))];
  const first = places.findIndex((id) => ids.includes(id));
  return places.length > room ? places : places.slice(first);
}

export const withMoved = (ids: readonly string[], id: string, to: number) =>
  ids.filter((other) => other !== id).toSpliced(to, 0, id);
