/** A change that shows before the service has confirmed it. */
export interface PendingEntry<Patch> {
  /** The mutation's own id. */
  id: string;
  /** The id of the record that it changes. */
  key: string;
  patch: Patch;
}

/**
 * Returns a function that shows pending changes on top of one of the service's records, which stays unchanged: once an
 * entry is removed from the list, its effect is gone. Later entries apply after earlier ones. `apply` returns the same
 * object when a patch changes nothing in it.
 */
export function overlay<Base extends object, Patch>(apply: (base: Base, patch: Patch) => Base) {
  const results = new WeakMap<Base, WeakMap<PendingEntry<Patch>, Base>>();

  /** Returns the same object for the same base and entry: screens are drawn again only when it changes. */
  function applyOnce(base: Base, entry: PendingEntry<Patch>): Base {
    const known = results.get(base) ?? new WeakMap<PendingEntry<Patch>, Base>();
    results.set(base, known);
    const result = known.get(entry) ?? apply(base, entry.patch);
    known.set(entry, result);
    return result;
  }

  return (base: Base, entries: readonly PendingEntry<Patch>[], key: string): Base =>
    entries.filter((entry) => entry.key === key).reduce(applyOnce, base);
}

export function settle<Entry extends { id: string }>(entries: readonly Entry[], id: string): readonly Entry[] {
  return settleWhere(entries, (entry) => entry.id === id);
}

/** Returns the entries that are still pending, as the same list if that is all of them. */
export function settleWhere<Entry>(entries: readonly Entry[], isSettled: (entry: Entry) => boolean): readonly Entry[] {
  return entries.some(isSettled) ? entries.filter((entry) => !isSettled(entry)) : entries;
}
