import { isSameData } from '@vorn/client-core/store/same-data';
import { useCallback, useRef, useSyncExternalStore } from 'react';
import { followSession, getSession } from '../store/files/editing/editor-sessions';
import type { EditSessionState } from './edit-state';

/** Follows a file's edit session, if there is one. Typing doesn't render the component again. */
export function useEditSessionState(key: string): EditSessionState | null {
  const latest = useRef<EditSessionState>(null);
  const subscribe = useCallback((onChange: () => void) => followSession(key, onChange), [key]);
  return useSyncExternalStore(subscribe, () => {
    const next = stateOf(key);
    if (!isSameData(next, latest.current)) latest.current = next;
    return latest.current;
  });
}

function stateOf(key: string): EditSessionState | null {
  const snapshot = getSession(key)?.getSnapshot();
  if (!snapshot) return null;
  const { editable, missing, stranded, saveState } = snapshot;
  return { editable, missing, stranded, isUnsaved: saveState !== 'synced' };
}
