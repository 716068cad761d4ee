import type { VornState } from '@vorn/client-core/store/vorn-store';
import { selectWorkspaceMemberIds } from '@vorn/client-core/threads/thread-selectors';
import { useEffect, useEffectEvent } from 'react';
import { useRetryOnReturn } from '../store/gateway/reachability';
import { useSessionStore, useVornStore } from '../store/session/session-scope';

/** Separates ids. No id contains it. */
const SEP = '\0';

const IS_SYNCED = {
  jobs: (state: VornState, threadId: string) => state.jobsSynced.has(`thread:${threadId}`),
  timers: (state: VornState, threadId: string) => state.triggersSynced.has(threadId),
  automations: (state: VornState, threadId: string) => state.automationsSynced.has(threadId),
  subagents: (state: VornState, threadId: string) => state.childThreadsSynced.has(threadId),
};
type Work = keyof typeof IS_SYNCED;

const ASK: Record<Work, (state: VornState, threadId: string) => Promise<void>> = {
  jobs: (state, threadId) => state.fetchJobsForThreads([threadId]),
  timers: (state, threadId) => state.fetchTriggersForThread(threadId),
  automations: (state, threadId) => state.fetchAutomationsForThread(threadId),
  subagents: (state, threadId) => state.fetchChildThreads(threadId),
};
const ALL = Object.keys(ASK) as Work[];

/**
 * Fetches the jobs, timers, automations and subagents of the thread's workspace while somebody sees them: at once, when
 * a thread joins the workspace, and after each new connection or outage. Pushes bring later changes.
 */
export function useWorkspaceWork(threadId: string, isSeen: boolean, works: readonly Work[] = ALL) {
  const { getState } = useSessionStore();
  const members = useVornStore((state) => membersOf(state, threadId).toSorted().join(SEP));
  const pushEpoch = useVornStore((state) => state.pushEpoch);
  const isKnown = useVornStore((state) => isSynced(state, threadId, works));
  const ask = useEffectEvent(() => {
    const state = getState();
    for (const id of membersOf(state, threadId)) for (const work of works) void ASK[work](state, id);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: asks again for another workspace or connection
  useEffect(() => {
    if (isSeen) ask();
  }, [isSeen, members, pushEpoch]);
  useRetryOnReturn(isSeen && !isKnown, () => ask());
}

/**
 * Returns whether the gateway has answered for these kinds of work. Until then, an empty list doesn't mean that there
 * is none.
 */
export function useIsWorkKnown(threadId: string, ...works: Work[]): boolean {
  return useVornStore((state) => state.threadsSynced && isSynced(state, threadId, works));
}

const isSynced = (state: VornState, threadId: string, works: readonly Work[]) =>
  membersOf(state, threadId).every((id) => works.every((work) => IS_SYNCED[work](state, id)));

/** Returns the threads of a thread's workspace. An archived thread stands alone. */
function membersOf(state: VornState, threadId: string): readonly string[] {
  const members = selectWorkspaceMemberIds(state, threadId);
  return members.size > 0 ? [...members] : [threadId];
}
