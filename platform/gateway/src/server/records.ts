import type { Gateway } from './gateway';
import { GatewayError } from './gateway-error';

interface RecordKind<Row> {
  /** The plural of the kind. It is also the name of the table in the state. */
  name: string;
  id(row: Row): string;
  /** The error for an unknown id. */
  missing: [code: string, message: string];
  /** Returns the frame that tells the user's clients of a change. Missing for records that clients don't keep. */
  updated?(row: Row): object;
  removed?(row: Row): object;
}

type Row = { updated_at: string };

/** Each user's records of one kind. */
export class Records<T extends Row> {
  readonly #changeListeners: ((userId: string, row: T) => void)[] = [];
  readonly #removalListeners: ((userId: string, row: T) => void)[] = [];

  constructor(
    private readonly gateway: Pick<Gateway, 'store' | 'clock' | 'users'>,
    private readonly kind: RecordKind<T>,
  ) {}

  list(userId: string): T[] {
    return [...this.#rows(userId).values()];
  }

  find(userId: string, id: string): T | undefined {
    return this.#rows(userId).get(id);
  }

  get(userId: string, id: string): T {
    const row = this.find(userId, id);
    if (!row) throw new GatewayError(404, ...this.kind.missing);
    return row;
  }

  /** Returns the user to whom a record belongs. */
  ownerOf(id: string): string | undefined {
    return this.owners().find((userId) => this.find(userId, id));
  }

  owners(): string[] {
    return this.gateway.store.tables(`${this.kind.name}/`).map((table) => table.slice(this.kind.name.length + 1));
  }

  /** Adds a record, or replaces the one with the same id. */
  put(userId: string, content: Omit<T, 'updated_at'>): T {
    const { store, clock, users } = this.gateway;
    const row = { ...content, updated_at: '' } as T;
    row.updated_at = clock.timestampAfter(this.find(userId, this.kind.id(row))?.updated_at);
    store.write(this.#table(userId), this.kind.id(row), row);
    if (this.kind.updated) users.channel(userId).publish({ durable: false, ...this.kind.updated(row) });
    for (const listener of this.#changeListeners) listener(userId, row);
    return row;
  }

  change(userId: string, id: string, changes: Partial<T>): T {
    return this.put(userId, { ...this.get(userId, id), ...changes });
  }

  remove(userId: string, id: string) {
    const { store, clock, users } = this.gateway;
    const row = this.get(userId, id);
    store.write(this.#table(userId), id);
    const last = { ...row, updated_at: clock.timestampAfter(row.updated_at) };
    if (this.kind.removed) users.channel(userId).publish({ durable: false, ...this.kind.removed(last) });
    for (const listener of this.#removalListeners) listener(userId, row);
  }

  onChange(listener: (userId: string, row: T) => void) {
    this.#changeListeners.push(listener);
  }

  /** Calls the listener when a record was removed, so that others can remove references to it. */
  onRemove(listener: (userId: string, row: T) => void) {
    this.#removalListeners.push(listener);
  }

  /** Removes each of these records together with the one that it belongs to. */
  belongTo<Owner extends Row & { id: string }>(owners: Records<Owner>, ownerOf: (row: T) => string | null) {
    owners.onRemove((userId, { id }) => {
      for (const row of this.#rows(userId).values()) if (ownerOf(row) === id) this.remove(userId, this.kind.id(row));
    });
  }

  #rows(userId: string) {
    return this.gateway.store.read<T>(this.#table(userId));
  }

  #table(userId: string) {
    return `${this.kind.name}/${userId}`;
  }
}
