interface Dated {
  /** As the service writes it: the order of these texts is the order in time. */
  updatedAt: string;
}

/**
 * The fetched rows in their order, each as the newer of its two versions, behind the local rows that were not fetched:
 * a fetch never takes away what only a push has brought, unless `keepLocal` refuses it.
 */
export function mergeByIdLWW<Row extends Dated>(
  local: readonly Row[],
  fetched: readonly Row[],
  idOf: (row: Row) => string,
  keepLocal: (row: Row) => boolean = () => true,
): Row[] {
  const localById = new Map<string, Row>();
  for (const row of local) if (!localById.has(idOf(row))) localById.set(idOf(row), row);
  const fetchedIds = new Set(fetched.map(idOf));
  return [
    ...local.filter((row) => !fetchedIds.has(idOf(row)) && keepLocal(row)),
    ...fetched.map((row) => {
      const known = localById.get(idOf(row));
      return known && known.updatedAt > row.updatedAt ? known : row;
    }),
  ];
}

/** The very same list when it holds a newer version of the row. */
export function upsertRowLWW<Row extends Dated>(rows: Row[], next: Row, idOf: (row: Row) => string): Row[] {
  const id = idOf(next);
  const index = rows.findIndex((row) => idOf(row) === id);
  const known = rows[index];
  if (!known) return [...rows, next];
  return known.updatedAt > next.updatedAt ? rows : rows.with(index, next);
}

/** Whether a change of status at the one time overrides that at the other. Compares times, not texts. */
export function transitionSupersedes(atIso: string, lastAtIso: string | null | undefined): boolean {
  const at = Date.parse(atIso);
  const last = lastAtIso ? Date.parse(lastAtIso) : 0;
  return !Number.isNaN(at) && (Number.isNaN(last) || at > last);
}
