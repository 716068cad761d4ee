import { useState } from 'react';

export interface RowPart<Row> {
  key: number;
  rows: readonly Row[];
}

/** How many rows a new part takes, and to how many it can grow when others come in between. */
const [PART_ROWS, MOST_ROWS] = [25, 50];

/**
 * Cuts a long list into parts, so that the browser can skip parts out of view. A row stays in its part, and so stays
 * mounted with what is typed there, while the list changes around it. `keyOf` must stay the same function.
 */
export function useKeptParts<Row>(rows: readonly Row[], keyOf: (row: Row) => string): readonly RowPart<Row>[] {
  const [list, setList] = useState(() => ({ rows, parts: partsOf(rows, [], keyOf) }));
  if (list.rows !== rows) setList({ rows, parts: partsOf(rows, list.parts, keyOf) });
  return list.parts;
}

/** `before` are the parts of the list before it changed. A part also stays when its first row goes. */
export function partsOf<Row>(
  rows: readonly Row[],
  before: readonly RowPart<Row>[],
  keyOf: (row: Row) => string,
): RowPart<Row>[] {
  const keys = new Map(before.flatMap((part) => part.rows.map((row) => [keyOf(row), part.key])));
  const parts = new Map<number, Row[]>();
  let next = Math.max(0, ...before.map(({ key }) => key)) + 1;
  let last: { key: number; rows: Row[]; limit: number } | null = null;
  for (const row of rows) {
    const known = keys.get(keyOf(row));
    const isAtHome = known !== undefined && known === last?.key;
    const leadsHome = known !== undefined && !parts.has(known);
    if (!last || leadsHome || (!isAtHome && last.rows.length >= last.limit)) {
      last = leadsHome ? { key: known, rows: [], limit: MOST_ROWS } : { key: next++, rows: [], limit: PART_ROWS };
      parts.set(last.key, last.rows);
    }
    last.rows.push(row);
  }
  return Array.from(parts, ([key, rows]) => ({ key, rows }));
}
