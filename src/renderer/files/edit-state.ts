import { isSameData } from '@vorn/client-core/store/same-data';
import { useCallback, useEffect, useRef, useSyncExternalStore } from 'react';
import { quickToDraw } from '../components/ui/quick-text';
import { useStore } from '../store/app-store';
import { type EditObstacle, editObstacle, READ_WINDOW_LINES } from '../store/files/editing/edit-obstacle';
import type { EditorSession, EditorSnapshot } from '../store/files/editing/editor-session';
import { followSession, getSession } from '../store/files/editing/editor-sessions';
import type { ResourceDoc } from '../store/files/resource-doc';
import { useSnapshot } from './editor/use-editor-session';

/** The part of a file's edit session that views need. Unlike the text, it rarely changes. */
export interface EditSessionState extends Pick<EditorSnapshot, 'editable' | 'missing' | 'stranded'> {
  isUnsaved: boolean;
}

export interface EditState {
  /** Why the text on the disk can't be edited. */
  obstacle: EditObstacle | null;
  /** The session has found the file gone, maybe before the file store. */
  isMissing: boolean;
  /** What was typed can't be saved. */
  isStranded: boolean;
  showsEditor: boolean;
  /** The session has found that the file can't be edited any more. */
  isOutgrown: boolean;
}

/** A text area shows all that is in a text. With more accents on its letters than this, it ends the window. */
const MAX_PILED_ACCENTS = 1000;

export function obstacleOf(doc: ResourceDoc | null): EditObstacle | null {
  if (doc?.kind !== 'text') return null;
  const piled = doc.content.length - quickToDraw(doc.content).length;
  return doc.lines > READ_WINDOW_LINES || piled > MAX_PILED_ACCENTS ? 'too-long' : editObstacle(doc);
}

/** Returns how a file stands in its editor, which stays open while closing it would lose unsaved text. */
export function editStateOf(
  doc: ResourceDoc | null,
  obstacle: EditObstacle | null,
  session: EditSessionState | null,
  hasDevice: boolean,
): EditState {
  const isText = doc?.kind === 'text';
  const isOutgrown = isText && session?.editable === false;
  if (!hasDevice) return { obstacle, isMissing: false, isStranded: false, showsEditor: false, isOutgrown };
  const isGone = doc?.kind === 'unavailable' && doc.reason === 'not-found';
  return {
    obstacle,
    isMissing: session?.missing === true,
    isStranded: session?.stranded === true,
    // Who comes from another view of the file needn't wait for it to be read again.
    showsEditor: (isText && obstacle === null) || ((!doc || isGone) && session !== null) || session?.isUnsaved === true,
    isOutgrown,
  };
}

/**
 * Whether a file takes no typing now. With autosave, that is so while it is gone from the disk, too. Its session refuses
 * the same edits.
 */
export function useIsReadOnly(session: EditorSession): boolean {
  const autoSave = useStore((state) => state.fileAutoSave);
  return useSnapshot(session, ({ editable, missing }) => !editable || (missing && autoSave));
}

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

/** Tells the file's edit session what the file store has found. An open editor follows the text by itself. */
export function useSessionNews(key: string, doc: ResourceDoc | null, hasSession: boolean, showsEditor: boolean) {
  useEffect(() => {
    const session = hasSession ? getSession(key) : null;
    if (doc?.kind === 'unavailable' && doc.reason === 'not-found') session?.fileMissing();
    else if (doc && !(showsEditor && doc.kind === 'text')) void session?.sync();
  }, [key, doc, hasSession, showsEditor]);
}
