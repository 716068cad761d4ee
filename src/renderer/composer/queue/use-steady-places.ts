import { useCallback, useState } from 'react';

/**
 * The ids in their places. While these are held, what has gone leaves its place empty, what is new comes last, and nothing
 * else moves.
 */
export function useSteadyPlaces(ids: readonly string[]) {
  const [held, setHeld] = useState<readonly string[] | null>(null);
  const added = held ? ids.filter((id) => !held.includes(id)) : [];
  const places = held ? [...held, ...added] : ids;
  if (added.length > 0) setHeld(places);
  return {
    places,
    hold: () => setHeld((before) => before ?? ids),
    letGo: useCallback(() => setHeld(null), []),
    /** Moves one by the user's own will. */
    move: (id: string, to: number) => setHeld((before) => before && placeAt(before, id, to)),
  };
}

export const placeAt = (ids: readonly string[], id: string, to: number) =>
  ids.filter((other) => other !== id).toSpliced(to, 0, id);
