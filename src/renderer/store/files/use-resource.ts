import { useCallback, useEffect, useMemo, useSyncExternalStore } from 'react';
import { EMPTY_SNAPSHOT, type FileStore, fileStore, type ResourceSnapshot } from './file-store';
import type { FetchPreference } from './load-resource';
import { type ResourceRef, refKey } from './resource-ref';

/** Returns what is known of a resource, and reads it again when the view is mounted. Null stands for no resource. */
export const useResource = (ref: ResourceRef | null, prefer?: FetchPreference) =>
  useResourceOf(fileStore(), ref, prefer);

/** Like `useResource`, for another store than the window's. */
export function useResourceOf(
  store: FileStore,
  ref: ResourceRef | null,
  prefer: FetchPreference = 'content',
): ResourceSnapshot {
  const key = ref && refKey(ref);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another object with the same key is the same reference
  const current = useMemo(() => ref, [key]);

  const subscribe = useCallback(
    (onChange: () => void) => (current ? store.subscribe(current, onChange) : () => {}),
    [store, current],
  );
  const snapshot = useSyncExternalStore(subscribe, () => (current ? store.getSnapshot(current) : EMPTY_SNAPSHOT));
  useEffect(() => {
    if (current) void store.fetch(current, prefer);
  }, [store, current, prefer]);
  return snapshot;
}
