import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import { importLegacyKeysIfNeeded } from './legacy-keys';
import { migrate } from './migrations';
import { followedChanges, isKeptAlike, keptChanges, type PersistedState, repaired } from './persisted-state';
import { parseRecord, ROOT_KEY, recordText } from './record-text';

/**
 * Restores the saved fields into the store, and saves later changes. Most updates change none of them, so fields are
 * compared before any text is made. Settings that another window changes apply here, too. If the storage fails, the
 * window still works, but forgets.
 */
export function persistStore(store: StoreApi<AppState>) {
  let text: string | null;
  let record: PersistedState;
  try {
    importLegacyKeysIfNeeded();
    text = localStorage.getItem(ROOT_KEY);
    record = recordIn(text);
    store.setState(record);
  } catch (error) {
    // The record may still be good, so this window doesn't overwrite it.
    warn(store, error);
    return;
  }

  /** The state as it was when it was last written. */
  let kept = store.getState();
  let hasFailed = false;
  function keep(state: AppState) {
    try {
      const stored = localStorage.getItem(ROOT_KEY);
      // Another window has written since. Fields that haven't changed in this window keep the other window's values.
      if (stored !== text) record = recordIn(stored);
      record = { ...record, ...keptChanges(state, kept) };
      text = recordText(record);
      if (text !== stored) localStorage.setItem(ROOT_KEY, text);
      kept = state;
    } catch (error) {
      if (!hasFailed) warn(store, error);
      hasFailed = true;
    }
  }
  keep(kept);
  store.subscribe((state, previous) => {
    if (!isKeptAlike(state, previous)) keep(state);
  });
  addEventListener('storage', ({ key, newValue }) => {
    if (key !== ROOT_KEY || newValue === null) return;
    const settings = followedChanges(fieldsIn(newValue), store.getState());
    if (Object.keys(settings).length === 0) return;
    kept = { ...kept, ...settings }; // so this window doesn't write them over what has been chosen since
    store.setState(settings);
  });
}

const recordIn = (text: string | null): PersistedState => repaired(fieldsIn(text));

function fieldsIn(text: string | null) {
  const { state, version } = parseRecord(text);
  return migrate(state, version);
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
