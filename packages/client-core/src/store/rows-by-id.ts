import { isSameData } from './same-data';

/**
 * Holds many thousands of rows, of which few change at a time. Copying a map of ten thousand takes a millisecond, so a
 * change copies only the part in which the row is.
 */
export class RowsById<Row extends { id: string }> {
  constructor(private readonly parts: ReadonlyMap<string, ReadonlyMap<string, Row>> = new Map()) {}

  get(id: string): Row | undefined {
    return this.parts.get(partOf(id))?.get(id);
  }

  /** In no particular order. */
  values(): Row[] {
    return Array.from(this.parts.values(), (part) => [...part.values()]).flat();
  }

  /** Adds or replaces rows. Returns the same object when they hold nothing new. */
  with(rows: readonly Row[]): RowsById<Row> {
    const changed = new Map<string, Map<string, Row>>();
    for (const row of rows) {
      if (isSameData(this.get(row.id), row)) continue;
      const part = changed.get(partOf(row.id)) ?? new Map(this.parts.get(partOf(row.id)));
      changed.set(partOf(row.id), part.set(row.id, row));
    }
    return changed.size > 0 ? new RowsById(new Map([...this.parts, ...changed])) : this;
  }

  without(id: string): RowsById<Row> {
    const part = new Map(this.parts.get(partOf(id)));
    return part.delete(id) ? new RowsById(new Map([...this.parts, [partOf(id), part]])) : this;
  }
}

/** Chooses the part by the id's last characters, which are practically random. */
function partOf(id: string) {
  return id.slice(-2);
}
