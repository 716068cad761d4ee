import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import { importLegacyKeysIfNeeded } from './legacy-keys';
import { migrate } from './migrations';
import { isKeptAlike, partialize, repaired } from './persisted-state';
import { parseRecord, ROOT_KEY, recordText } from './record-text';

/**
 * Restores the saved fields into the store, and saves later changes. Most updates change none of them, so fields are
 * compared before any text is made. Windows share the record, and the one that writes last wins. If the storage fails,
 * the window still works, but forgets.
 */
export function persistStore(store: StoreApi<AppState>) {
  let text: string | null;
  try {
    importLegacyKeysIfNeeded();
    text = localStorage.getItem(ROOT_KEY);
    const { state, version } = parseRecord(text);
    store.setState(repaired(migrate(state, version)));
  } catch (error) {
    // The record may still be good, so this window doesn't overwrite it.
    warn(store, error);
    return;
  }

  let hasFailed = false;
  function keep(state: AppState) {
    const next = recordText(partialize(state));
    if (next === text) return;
    try {
      localStorage.setItem(ROOT_KEY, next);
      text = next;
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
