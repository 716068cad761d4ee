import { areSame } from '@vorn/client-core/store/are-same';
import { useMemo, useState } from 'react';

interface SteadyOrderOptions {
  /** The id of a row that the user has just begun and has in view. It comes to its place at once. */
  begunId?: string;
  /** Returns rows that have gone, too, so that they can leave their place empty. */
  keepsGone?: boolean;
}

/**
 * Keeps the rows in their places while the pointer is on the list. Otherwise, a click could hit a row that has just moved
 * under the pointer. New rows stand at the end until the pointer leaves.
 */
export function useSteadyOrder<Row>(
  rows: readonly Row[],
  idOf: (row: Row) => string,
  { begunId, keepsGone = false }: SteadyOrderOptions = {},
) {
  const [held, setHeld] = useState<readonly Row[] | null>(null);
  const ordered = useMemo(() => {
    if (!held) return rows;
    const byId = new Map(rows.map((row) => [idOf(row), row]));
    const places = held.flatMap((row) => byId.get(idOf(row)) ?? (keepsGone ? row : []));
    const known = new Set(held.map(idOf));
    return [...places, ...rows.filter((row) => !known.has(idOf(row)))];
  }, [held, rows, idOf, keepsGone]);
  const isBegun = held && begunId !== undefined && !held.some((row) => idOf(row) === begunId);
  if (isBegun) setHeld(rows);
  else if (held && !areSame(held, ordered)) setHeld(ordered);
  return {
    ordered,
    onPointerOver: () => setHeld((before) => before ?? rows),
    onPointerLeave: () => setHeld(null),
  };
}
