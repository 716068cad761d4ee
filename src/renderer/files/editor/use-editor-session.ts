import { useCallback, useEffect, useLayoutEffect, useSyncExternalStore } from 'react';
import { useStore } from '../../store/app-store';
import { EDITABLE_MAX_CHARS } from '../../store/files/editing/edit-obstacle';
import type { EditorSession, EditorSnapshot } from '../../store/files/editing/editor-session';
import { acquireSession, followSession, getSession } from '../../store/files/editing/editor-sessions';
import type { TextSource } from './typing-and-undo';

export interface EditedFileProps {
  /** The file's key, which `fileTabKey` makes. */
  sessionKey: string;
  path: string;
  /** This machine's own id for a file on it. */
  deviceId: string;
  /** The file's text in the file store, with which a new session begins. */
  docContent: string;
  docToken: string | null;
}

/**
 * Opens the session in which a file is edited, or joins it. Returns null only until it is open, right after mounting.
 */
export function useEditorSession(file: EditedFileProps): EditorSession | null {
  const { sessionKey, path, deviceId, docContent, docToken } = file;
  const autoSave = useStore((state) => state.fileAutoSave);
  const subscribe = useCallback((onChange: () => void) => followSession(sessionKey, onChange), [sessionKey]);
  const session = useSyncExternalStore(subscribe, () => getSession(sessionKey));
  // Opens a new session, too, when another view has closed the old one to discard edits.
  useLayoutEffect(() => {
    if (!session) acquireSession(sessionKey, deviceId, path, docContent, autoSave);
  }, [session, sessionKey, deviceId, path, docContent, autoSave]);
  useEffect(() => session?.setAutoSave(autoSave), [session, autoSave]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new version in the store must be merged
  useEffect(() => void session?.sync(), [session, docContent, docToken]);
  return session;
}

/** Returns a part of a session's snapshot, and renders again only when that part changes. */
export function useSnapshot<Value>(session: EditorSession, select: (snapshot: EditorSnapshot) => Value): Value {
  return useSyncExternalStore(session.subscribe, () => select(session.getSnapshot()));
}

export function sourceOf(session: EditorSession): TextSource {
  let shown = session.getSnapshot().buffer;
  return {
    /** A text that has become too long to edit is left out. Laying it out at each change would hold up the window. */
    getText() {
      const { buffer, editable } = session.getSnapshot();
      if (editable || buffer.length <= EDITABLE_MAX_CHARS) shown = buffer;
      return shown;
    },
    subscribe: session.subscribe,
    edit: (text, selection) => session.edit(text, selection),
    undo: session.undo,
    redo: session.redo,
  };
}
