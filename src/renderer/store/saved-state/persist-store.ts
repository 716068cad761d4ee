import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import { importLegacyKeysIfNeeded } from './legacy-keys';
import { migrate } from './migrations';
import { isKeptAlike, partialize, repaired } from './persisted-state';
import { parseRecord, ROOT_KEY, recordText } from './record-text';

/**
 * Gives the store what the window remembers, and keeps what changes from then on. Most updates concern nothing of that, so
 * fields are compared before any text is made. A storage that fails costs the memory alone: the window goes on.
 */
export function persistStore(store: StoreApi<AppState>) {
  let keptText: string | null;
  try {
    importLegacyKeysIfNeeded();
    keptText = localStorage.getItem(ROOT_KEY);
    const { state, version } = parseRecord(keptText);
    store.setState(repaired(migrate(state, version)));
  } catch (error) {
    // The record may be a good one: this window leaves it as it is.
    warn(store, error);
    return;
  }

  let hasFailed = false;
  function keep(state: AppState) {
    const text = recordText(partialize(state));
    // Another window may have written since, and what did not change here must not undo that.
    if (text === keptText) return;
    keptText = text;
    try {
      localStorage.setItem(ROOT_KEY, text);
    } catch (error) {
      if (!hasFailed) warn(store, error);
      hasFailed = true;
    }
  }
  keep(store.getState());
  store.subscribe((state, previous) => {
    if (!isKeptAlike(state, previous)) keep(state);
  });
}

function warn(store: StoreApi<AppState>, error: unknown) {
  console.error('[saved-state] the window remembers nothing new:', error);
  store.getState().addToast({
    title: 'Changes to this window can’t be saved',
    description: 'Everything works, but tabs and settings may be back to how they were after a restart.',
    type: 'warning',
    sticky: true,
    outlivesSession: true,
  });
}
