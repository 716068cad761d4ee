import { useEffect } from 'react';
import { getSession } from '../store/files/editing/editor-sessions';
import type { ResourceDoc } from '../store/files/resource-doc';

/** Tells the file's edit session what the file store has found. An open editor follows the text by itself. */
export function useSessionNews(key: string, doc: ResourceDoc | null, hasSession: boolean, showsEditor: boolean) {
  useEffect(() => {
    const session = hasSession ? getSession(key) : null;
    if (doc?.kind === 'unavailable' && doc.reason === 'not-found') session?.fileMissing();
    else if (doc && !(showsEditor && doc.kind === 'text')) void session?.sync();
  }, [key, doc, hasSession, showsEditor]);
}
