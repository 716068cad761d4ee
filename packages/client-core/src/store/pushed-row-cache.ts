import { isSameData } from './same-data';

export interface PushedRowCacheOptions<Row> {
  keyOf: (row: Row) => string;
  /** As the service writes it: the order of these texts is the order in time. */
  updatedAtOf: (row: Row) => string;
  /** The scope of a row. A snapshot of a scope is complete: rows of that scope that it lacks have been deleted. */
  scopeOf?: (row: Row) => string;
  /** Rows that are not live are removed from the list. */
  isLive?: (row: Row) => boolean;
  /** Gets the whole list after every change. */
  onRows: (rows: Row[]) => void;
}

/**
 * A list that pushes keep current and fetched snapshots fill, whatever order the two arrive in. A row keeps its place.
 */
export class PushedRowCache<Row> {
  private readonly rows = new Map<string, Row>();
  /** When each row that is no longer live was last changed: an older version must not bring it back. */
  private readonly tombstones = new Map<string, string>();
  /** Deleted rows never return. */
  private readonly removed = new Set<string>();
  /**
   * The number of each row's latest arrival. A snapshot shows that a row was deleted only if the row arrived before the
   * snapshot was requested.
   */
  private readonly arrivals = new Map<string, number>();
  private arrivalCount = 0;
  private seedCount = 0;
  private readonly committedSeeds = new Map<string, number>();
  private epoch = 0;

  constructor(private readonly options: PushedRowCacheOptions<Row>) {}

  get current(): Row[] {
    return [...this.rows.values()];
  }

  push(row: Row) {
    if (this.admit(row)) this.publish();
  }

  remove(key: string) {
    this.removed.add(key);
    if (this.rows.delete(key)) this.publish();
  }

  /** Call this before fetching a snapshot, and the function that it returns with the fetched rows. */
  beginSeed(scope?: string): (rows: readonly Row[]) => void {
    const { keyOf, scopeOf } = this.options;
    if (scope !== undefined && !scopeOf) throw new Error('beginSeed(scope) requires the scopeOf option');
    const { epoch } = this;
    const seed = ++this.seedCount;
    const begin = this.arrivalCount;

    return (rows) => {
      if (epoch !== this.epoch) return;
      if (scope !== undefined) {
        if ((this.committedSeeds.get(scope) ?? 0) > seed) return;
        this.committedSeeds.set(scope, seed);
      }
      let changed = false;
      for (const row of rows) if (this.admit(row, begin)) changed = true;
      if (scope !== undefined) {
        const named = new Set(rows.map(keyOf));
        for (const [key, row] of this.rows) {
          if (scopeOf?.(row) !== scope || named.has(key) || (this.arrivals.get(key) ?? 0) > begin) continue;
          this.rows.delete(key);
          this.removed.add(key);
          changed = true;
        }
      }
      if (changed) this.publish();
    };
  }

  /** Forgets everything; snapshots that are still being fetched will change nothing. */
  reset() {
    const hadRows = this.rows.size > 0;
    this.epoch += 1;
    this.arrivalCount = 0;
    this.seedCount = 0;
    for (const memory of [this.rows, this.tombstones, this.removed, this.arrivals, this.committedSeeds]) memory.clear();
    if (hadRows) this.publish();
  }

  /** Returns whether the list changed. `arrival` is absent for a push, which is the newest arrival of all. */
  private admit(row: Row, arrival?: number): boolean {
    const { keyOf, updatedAtOf, isLive } = this.options;
    const key = keyOf(row);
    const updatedAt = updatedAtOf(row);
    if (this.removed.has(key) || updatedAt < (this.tombstones.get(key) ?? '')) return false;
    if (isLive && !isLive(row)) {
      this.tombstones.set(key, updatedAt);
      this.arrivals.delete(key);
      return this.rows.delete(key);
    }
    const stored = this.rows.get(key);
    if (stored !== undefined && updatedAt < updatedAtOf(stored)) return false;
    this.arrivals.set(key, Math.max(this.arrivals.get(key) ?? 0, arrival ?? ++this.arrivalCount));
    if (isSameData(stored, row)) return false;
    this.rows.set(key, row);
    return true;
  }

  private publish() {
    this.options.onRows(this.current);
  }
}
