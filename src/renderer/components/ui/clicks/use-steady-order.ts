import { areSame } from '@vorn/client-core/store/are-same';
import { type PointerEvent, useMemo, useState } from 'react';

interface SteadyOrderOptions {
  /** The id of a row that the user has just begun and has in view. It comes to its place at once. */
  begunId?: string;
  /** The id of a row that must not move. Rows before it that have gone are returned, too, to leave their place empty. */
  fixedId?: string | null;
}

/**
 * Keeps the rows in their places while the pointer is on the list. Otherwise, a click could hit a row that has just moved
 * under the pointer. New rows stand at the end until the pointer leaves.
 */
export function useSteadyOrder<Row>(
  rows: readonly Row[],
  idOf: (row: Row) => string,
  { begunId, fixedId }: SteadyOrderOptions = {},
) {
  const [held, setHeld] = useState<readonly Row[] | null>(null);
  const ordered = useMemo(() => {
    if (!held) return rows;
    const byId = new Map(rows.map((row) => [idOf(row), row]));
    const fixedPlace = held.findIndex((row) => idOf(row) === fixedId && byId.has(idOf(row)));
    const places = held.flatMap((row, place) => byId.get(idOf(row)) ?? (place < fixedPlace ? row : []));
    const known = new Set(held.map(idOf));
    return [...places, ...rows.filter((row) => !known.has(idOf(row)))];
  }, [held, rows, idOf, fixedId]);
  const isBegun = held && begunId !== undefined && !held.some((row) => idOf(row) === begunId);
  if (isBegun) setHeld(rows);
  // The pointer can't leave a list that is no longer there.
  else if (held && rows.length === 0) setHeld(null);
  else if (held && !areSame(held, ordered)) setHeld(ordered);
  return {
    ordered,
    onPointerOver({ currentTarget, target }: PointerEvent) {
      // A row's menu lies outside of the list, and may close under the pointer, which then leaves nothing.
      const isOnList = currentTarget.contains(target as Element);
      setHeld((before) => (isOnList ? (before ?? rows) : null));
    },
    onPointerLeave: () => setHeld(null),
  };
}
