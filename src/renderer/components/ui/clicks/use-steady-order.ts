import { areSame } from '@vorn/client-core/store/are-same';
import { type PointerEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';

interface SteadyOrderOptions {
  /** The id of a row that the user has just begun and has in view. It comes to its place at once. */
  begunId?: string;
  /** The id of a row that must not move. Rows before it that have gone are returned, too, to leave their place empty. */
  fixedId?: string | null;
  /** Whether somebody writes in a row. They keep the order as the pointer does, and so their field. */
  hasWriter?: boolean;
}

/**
 * Keeps the rows in their places while the pointer is on the list. Otherwise, a click could hit a row that has just moved
 * under the pointer. New rows stand at the end until the pointer leaves.
 */
export function useSteadyOrder<Row>(
  rows: readonly Row[],
  idOf: (row: Row) => string,
  { begunId, fixedId, hasWriter = false }: SteadyOrderOptions = {},
) {
  const [isPointedAt, setIsPointedAt] = useState(false);
  const [held, setHeld] = useState<readonly Row[] | null>(null);
  const isHeld = isPointedAt || hasWriter;
  const ordered = useMemo(() => {
    if (!held) return rows;
    const byId = new Map(rows.map((row) => [idOf(row), row]));
    const fixedPlace = held.findIndex((row) => idOf(row) === fixedId && byId.has(idOf(row)));
    const places = held.flatMap((row, place) => byId.get(idOf(row)) ?? (place < fixedPlace ? row : []));
    const known = new Set(held.map(idOf));
    return [...places, ...rows.filter((row) => !known.has(idOf(row)))];
  }, [held, rows, idOf, fixedId]);
  const shown = useRef(ordered);
  const isBegun = held && begunId !== undefined && !held.some((row) => idOf(row) === begunId);
  // The pointer can't leave a list that is no longer there.
  if (isPointedAt && rows.length === 0) setIsPointedAt(false);
  else if (isHeld !== (held !== null)) setHeld(isHeld ? shown.current : null);
  else if (isBegun) setHeld(rows);
  else if (held && !areSame(held, ordered)) setHeld(ordered);
  useLayoutEffect(() => {
    shown.current = ordered;
  });
  return {
    ordered,
    onPointerOver({ currentTarget, target }: PointerEvent) {
      // A row's menu lies outside of the list, and may close under the pointer, which then leaves nothing.
      setIsPointedAt(currentTarget.contains(target as Element));
    },
    onPointerLeave: () => setIsPointedAt(false),
  };
}
