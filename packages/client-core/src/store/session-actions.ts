import type { SessionClock } from './session-clock';
import { shareNextRun } from './turns';
import type { VornState } from './vorn-store';

/** What concerns the whole store, from the session's start to its end. */
export interface SessionActions {
  /** Opens the session's sockets, or those that were open before `suspendTransport`. */
  resumeTransport(): void;
  suspendTransport(): void;
  /** There is a new token: revives sockets that the gateway refused, and leaves the others alone. */
  rearmTransport(): void;
  /** Fetches every list that pushes keep current, since some may have been missed, and what no push tells of. */
  reconcile(): Promise<void>;
  /** Ends all that goes on in the background. The store is not used again. */
  dispose(): void;
}

const RETRY_MS = 5000;
const MAX_RETRY_MS = 300_000;

export function createSessionActions(get: () => VornState, clock: SessionClock): SessionActions {
  const lists = [
    () => get().fetchThreads(),
    () => get().fetchAsks(),
    () => get().fetchSession(),
    () => get().fetchUserSettings(),
    () => get().fetchUsage(),
    () => get().fetchBriefing(),
    // The actions above call `shareNextRun` themselves.
    ...(['fetchProjects', 'fetchDevices', 'fetchWorkspaces', 'fetchModels'] as const).map((fetchList) =>
      shareNextRun(clock, () => get()[fetchList]()),
    ),
  ];
  const failed = new Set<(typeof lists)[number]>();
  let cancelRetry = () => {};

  async function fetchAll(some: typeof lists, retryMs: number) {
    cancelRetry();
    await Promise.all(
      some.map(async (fetchList) => {
        if (await fetchList()) failed.delete(fetchList);
        else failed.add(fetchList);
      }),
    );
    // Every new connection fetches all lists. While a connection lasts, only a retry loads a list that has failed.
    if (failed.size === 0 || !get().notificationConnected) return;
    cancelRetry();
    cancelRetry = clock.after(retryMs, () => void fetchAll([...failed], Math.min(retryMs * 2, MAX_RETRY_MS)));
  }

  /** These are asked for only where somebody may see them, and pushes keep them current from then on. */
  function refreshFollowedThreads() {
    const state = get();
    for (const threadId of state.threadFeedConnected.keys()) {
      void state.fetchChildThreads(threadId);
      void state.fetchJobsForThread(threadId);
      void state.fetchTriggersForThread(threadId);
      void state.fetchAutomationsForThread(threadId);
    }
  }

  return {
    resumeTransport() {
      get().connectNotifications();
      get().resumeThreadFeeds();
    },

    suspendTransport() {
      cancelRetry();
      get().disconnectNotifications();
      get().suspendThreadFeeds();
    },

    rearmTransport() {
      get().rearmNotifications();
      get().rearmThreadFeeds();
    },

    reconcile() {
      refreshFollowedThreads();
      return fetchAll(lists, RETRY_MS);
    },

    dispose() {
      const state = get();
      state.resetTriggersRuntime();
      state.resetAutomationsRuntime();
      state.resetBriefingRuntime();
      state.resetGitRuntime();
      state.resetGoalsRuntime();
      state.resetJobsRuntime();
      state.resetMessagesRuntime();
      state.resetNotificationsRuntime();
      state.resetReferencesRuntime();
      state.resetSendRuntime();
      state.resetThreadsRuntime();
      state.resetUserSettingsRuntime();
      clock.end();
    },
  };
}
