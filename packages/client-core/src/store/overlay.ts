import { areSame } from './are-same';

/** A change that shows before the service has confirmed it. */
export interface PendingEntry<Patch> {
  /** The mutation's own id. */
  id: string;
  /** The id of the record that it changes. */
  key: string;
  patch: Patch;
}

/**
 * Shows pending changes on top of the service's records, which stay unchanged: once an entry is removed from the list,
 * its effect is gone. `apply` returns the same object when a patch changes nothing in it.
 */
export function overlay<Base extends object, Patch>(apply: (base: Base, patch: Patch) => Base) {
  const memos = new Map<string, WeakMap<Base, { entries: PendingEntry<Patch>[]; view: Base }>>();

  return {
    /** Returns the same object for the same base and entries: screens are drawn again only when it changes. */
    view(base: Base, entries: readonly PendingEntry<Patch>[], key: string): Base {
      const own = entries.filter((entry) => entry.key === key);
      if (own.length === 0) {
        memos.delete(key);
        return base;
      }
      const memo = memos.get(key) ?? new WeakMap();
      memos.set(key, memo);
      const known = memo.get(base);
      if (known && areSame(known.entries, own)) return known.view;
      const view = own.reduce((row, { patch }) => apply(row, patch), base);
      memo.set(base, { entries: own, view });
      return view;
    },

    /** Later entries apply after earlier ones. */
    issue<Entry extends PendingEntry<Patch>>(entries: readonly Entry[], entry: Entry): readonly Entry[] {
      return [...entries, entry];
    },

    settle<Entry extends PendingEntry<Patch>>(entries: readonly Entry[], id: string): readonly Entry[] {
      return without(entries, (entry) => entry.id === id);
    },

    settleWhere: without,
  };
}

export type Overlay<Base extends object, Patch> = ReturnType<typeof overlay<Base, Patch>>;

function without<Entry>(entries: readonly Entry[], isSettled: (entry: Entry) => boolean): readonly Entry[] {
  return entries.some(isSettled) ? entries.filter((entry) => !isSettled(entry)) : entries;
}
