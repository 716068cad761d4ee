import type { VornState } from '@vorn/client-core/store/vorn-store';
import { selectWorkspaceMemberIds } from '@vorn/client-core/threads/thread-selectors';
import { useEffect, useEffectEvent } from 'react';
import { useStore } from '../store/app-store';
import { useSessionStore, useVornStore } from '../store/session/session-scope';

const RETRY_MS = 10_000;
/** In no id. */
const SEP = '\0';

const IS_SYNCED = {
  jobs: (state: VornState, threadId: string) => state.jobsSynced.has(`thread:${threadId}`),
  timers: (state: VornState, threadId: string) => state.triggersSynced.has(threadId),
  automations: (state: VornState, threadId: string) => state.automationsSynced.has(threadId),
  subagents: (state: VornState, threadId: string) => state.childThreadsSynced.has(threadId),
};
type Work = keyof typeof IS_SYNCED;

/**
 * Asks for all that the thread's workspace has going while the panel is open, whatever it shows: at once, when a thread
 * joins the workspace, after each new connection, and again until the gateway has answered. Pushes bring the rest.
 */
export function useWorkspaceWork(threadId: string) {
  const { getState } = useSessionStore();
  const isOpen = useStore((state) => state.sidePanelOpen);
  const members = useVornStore((state) => membersOf(state, threadId).toSorted().join(SEP));
  const pushEpoch = useVornStore((state) => state.pushEpoch);
  const isKnown = useVornStore((state) =>
    Object.values(IS_SYNCED).every((isSynced) => membersOf(state, threadId).every((id) => isSynced(state, id))),
  );
  const ask = useEffectEvent(() => {
    const state = getState();
    const ids = membersOf(state, threadId);
    void state.fetchJobsForThreads(ids);
    for (const id of ids) {
      void state.fetchTriggersForThread(id);
      void state.fetchAutomationsForThread(id);
      void state.fetchChildThreads(id);
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: also for each other workspace and connection
  useEffect(() => {
    if (isOpen) ask();
  }, [isOpen, members, pushEpoch]);
  useEffect(() => {
    if (!isOpen || isKnown) return;
    const timer = setInterval(() => ask(), RETRY_MS);
    return () => clearInterval(timer);
  }, [isOpen, isKnown]);
}

/** Whether the gateway has said what the workspace has of these: until then, what isn't there may well be going. */
export function useIsWorkKnown(threadId: string, ...works: Work[]): boolean {
  return useVornStore(
    (state) =>
      state.threadsSynced &&
      membersOf(state, threadId).every((id) => works.every((work) => IS_SYNCED[work](state, id))),
  );
}

/** An archived thread stands alone. */
function membersOf(state: VornState, threadId: string): readonly string[] {
  const members = selectWorkspaceMemberIds(state, threadId);
  return members.size > 0 ? [...members] : [threadId];
}
