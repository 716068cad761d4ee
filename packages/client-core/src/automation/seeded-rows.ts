import { selectPushContinuityToken } from '../notifications/notifications-slice';
import { createSeedGates } from '../store/keyed-refresh-gates';
import { PushedRowCache, type PushedRowCacheOptions } from '../store/pushed-row-cache';
import type { StoreContext } from '../store/store-context';
import type { VornState } from '../store/vorn-store';

interface SeededRowsOptions<Row> extends Pick<PushedRowCacheOptions<Row>, 'scopeOf' | 'isLive' | 'onRows'> {
  /** The name of the action that fetches the rows, for reports of its failures. */
  label: string;
  /** Gets the keys of all lists that have been fetched. A row that its list lacks no longer exists. */
  onSynced(keys: ReadonlySet<string>): void;
}

/** Rows that pushes keep current. A list is fetched only when somebody is about to see it. */
export function createSeededRows<Row extends { id: string; updatedAt: string }>(
  { ports, clock }: StoreContext,
  get: () => VornState,
  { label, onSynced, ...options }: SeededRowsOptions<Row>,
) {
  const cache = new PushedRowCache<Row>({
    keyOf: ({ id }) => id,
    updatedAtOf: ({ updatedAt }) => updatedAt,
    ...options,
  });
  const gates = createSeedGates({
    tokenSource: () => selectPushContinuityToken(get()),
    onError: (error, key) => ports.onHttpError(`${label} ${key}`, error),
    clock,
  });
  let synced: ReadonlySet<string> = new Set();
  return {
    push: (row: Row) => cache.push(row),
    remove: (id: string) => cache.remove(id),
    /** With a `scope`, `list` returns all rows of that scope. Rows that it lacks are removed. */
    seed: (key: string, list: () => Promise<Row[]>, scope?: string) =>
      gates.run(
        key,
        async () => {
          const commit = cache.beginSeed(scope);
          commit(await list());
          if (synced.has(key)) return;
          synced = new Set(synced).add(key);
          onSynced(synced);
        },
        { trigger: 'ambient' },
      ),
    reset() {
      cache.reset();
      gates.reset();
    },
  };
}
