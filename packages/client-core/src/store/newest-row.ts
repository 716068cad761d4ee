import { isSameData } from './same-data';

interface Dated {
  /** As the service writes it: the order of these texts is the order in time. */
  updatedAt: string;
}

/** The newer of two versions of a row, and the known one when the next says no more: screens compare by identity. */
export function newerRow<Row extends Dated>(known: Row | undefined, next: Row): Row {
  return known && (known.updatedAt > next.updatedAt || isSameData(known, next)) ? known : next;
}

/**
 * The fetched rows in their order, each as the newer of its two versions, behind the local rows that were not fetched:
 * a fetch never takes away what only a push has brought, unless `keepLocal` refuses it. The very same list when nothing
 * is new.
 */
export function mergeByIdLWW<Row extends Dated>(
  local: readonly Row[],
  fetched: readonly Row[],
  idOf: (row: Row) => string,
  keepLocal: (row: Row) => boolean = () => true,
): readonly Row[] {
  const localById = new Map(local.map((row) => [idOf(row), row]));
  // A list that moves on between two pages has the same row in both.
  const fetchedById = new Map(fetched.map((row) => [idOf(row), row]));
  const merged = [
    ...local.filter((row) => !fetchedById.has(idOf(row)) && keepLocal(row)),
    ...Array.from(fetchedById.values(), (row) => newerRow(localById.get(idOf(row)), row)),
  ];
  return merged.length === local.length && merged.every((row, index) => row === local[index]) ? local : merged;
}

/** The very same list when the row says nothing new. */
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

/** Whether a change of status at the one time overrides that at the other. Compares times, not texts. */
export function transitionSupersedes(atIso: string, lastAtIso: string | null | undefined): boolean {
  const at = Date.parse(atIso);
  const last = lastAtIso ? Date.parse(lastAtIso) : 0;
  return !Number.isNaN(at) && (Number.isNaN(last) || at > last);
}
