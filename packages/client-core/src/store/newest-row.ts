import { areSame } from './are-same';
import { isSameData } from './same-data';

interface Dated {
  /** As the service writes it: the order of these texts is the order in time. */
  updatedAt: string;
}

/** Returns the newer version of a row, or the known object when the data is the same: screens compare by identity. */
export function newerRow<Row extends Dated>(known: Row | undefined, next: Row): Row {
  return known && (known.updatedAt > next.updatedAt || isSameData(known, next)) ? known : next;
}

/**
 * Merges a fetched list into the local one. Local rows that were not fetched stay in front, since a push may have
 * brought them, unless `keepLocal` refuses them. The fetched rows follow in their order, each in its newer version.
 * Returns the same list when nothing is new.
 */
export function mergeByIdLWW<Row extends Dated>(
  local: readonly Row[],
  fetched: readonly Row[],
  idOf: (row: Row) => string,
  keepLocal: (row: Row) => boolean = () => true,
): readonly Row[] {
  const localById = new Map(local.map((row) => [idOf(row), row]));
  // When the list changes between two pages, both can contain the same row.
  const fetchedById = new Map(fetched.map((row) => [idOf(row), row]));
  const merged = [
    ...local.filter((row) => !fetchedById.has(idOf(row)) && keepLocal(row)),
    ...Array.from(fetchedById.values(), (row) => newerRow(localById.get(idOf(row)), row)),
  ];
  return areSame(merged, local) ? local : merged;
}

/** Returns the same list when the row holds nothing new. */
export function upsertRowLWW<Row extends Dated>(
  rows: readonly Row[],
  next: Row,
  idOf: (row: Row) => string,
): readonly Row[] {
  const index = rows.findIndex((row) => idOf(row) === idOf(next));
  const known = rows[index];
  const newer = newerRow(known, next);
  if (newer === known) return rows;
  return known ? rows.with(index, newer) : [...rows, newer];
}

/** Whether a change of status at `atIso` replaces the one at `lastAtIso`. Compares times, not texts. */
export function transitionSupersedes(atIso: string, lastAtIso: string | null | undefined): boolean {
  const at = Date.parse(atIso);
  const last = lastAtIso ? Date.parse(lastAtIso) : 0;
  return !Number.isNaN(at) && (Number.isNaN(last) || at > last);
}
