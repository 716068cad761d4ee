import { useEffect } from 'react';
import { useSessionStore } from '../../store/session/session-scope';

/** Keeps a subagent's transcript current while `isHeld` is true. Several components may hold it at once. */
export function useSubagentFeed(threadId: string, isHeld = true) {
  const session = useSessionStore();
  useEffect(() => {
    if (!isHeld) return;
    void session.getState().holdThreadFeed(threadId);
    return () => session.getState().releaseThreadFeed(threadId);
  }, [session, threadId, isHeld]);
}
