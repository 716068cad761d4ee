import { useEffect, useMemo, useState } from 'react';
import { fileStore } from '../../store/files/file-store';
import type { FailureReason, UnavailableReason } from '../../store/files/outcomes';
import type { FileRef } from '../../store/files/resource-ref';
import { logHttpError } from '../../store/gateway/log-http-error';
import type { SearchHit } from './search-rows';

export const SEARCH_LIMIT = 200;
const SEARCH_DEBOUNCE_MS = 250;

export type TreeSearchState =
  | { type: 'idle' }
  | { type: 'searching' }
  | { type: 'done'; hits: readonly SearchHit[]; truncated: boolean }
  | { type: 'issue'; reason: UnavailableReason | FailureReason };

const IDLE: TreeSearchState = { type: 'idle' };
const SEARCHING: TreeSearchState = { type: 'searching' };

/**
 * Searches a folder and all below it for a name, once the person has stopped typing. The root must stay the same object
 * for the same folder.
 */
export function useTreeSearch(root: FileRef, query: string) {
  const wanted = query.trim();
  const [attempt, setAttempt] = useState(0);
  const run = useMemo(() => ({ root, wanted, attempt }), [root, wanted, attempt]);
  const [answer, setAnswer] = useState({ run, state: IDLE });

  useEffect(() => {
    if (!run.wanted) return;
    const abort = new AbortController();
    const settle = (state: TreeSearchState) => {
      if (!abort.signal.aborted) setAnswer({ run, state });
    };
    const search = async () => {
      try {
        const options = { limit: SEARCH_LIMIT, signal: abort.signal };
        const outcome = await fileStore().search(run.root, run.wanted, options);
        if (outcome.kind === 'results') settle({ type: 'done', hits: outcome.hits, truncated: outcome.truncated });
        else settle({ type: 'issue', reason: outcome.reason });
      } catch (error) {
        if (!abort.signal.aborted) logHttpError('files', error);
        settle({ type: 'issue', reason: 'error' });
      }
    };
    const timer = setTimeout(search, SEARCH_DEBOUNCE_MS);
    return () => {
      clearTimeout(timer);
      abort.abort();
    };
  }, [run]);

  const now = wanted ? SEARCHING : IDLE;
  return {
    search: answer.run === run && wanted ? answer.state : now,
    retry: () => setAttempt((count) => count + 1),
  };
}
