import type { Clock } from '@vorn/gateway-api/clock';
import { shareNextRun } from './turns';
import type { VornState } from './vorn-state';

/** What concerns the whole store, from the session's start to its end. */
export interface SessionActions {
  /** Opens the session's sockets, or those that were open before `suspendTransport`. */
  resumeTransport(): void;
  suspendTransport(): void;
  /** There is a new token: revives sockets that the gateway refused, and leaves the others alone. */
  rearmTransport(): void;
  /** Fetches every list that pushes keep current, since some may have been missed. */
  reconcile(): Promise<void>;
  /** Ends all that goes on in the background. The store is not used again. */
  dispose(): void;
}

export function createSessionActions(get: () => VornState, clock: Clock): SessionActions {
  const fetchOwnedLists = shareNextRun(clock, async () => {
    const { fetchProjects, fetchDevices, fetchWorkspaces } = get();
    await Promise.all([fetchProjects(), fetchDevices(), fetchWorkspaces()]);
  });

  return {
    resumeTransport() {
      get().connectNotifications();
      get().resumeThreadFeeds();
    },

    suspendTransport() {
      get().disconnectNotifications();
      get().suspendThreadFeeds();
    },

    rearmTransport() {
      get().rearmNotifications();
      get().rearmThreadFeeds();
    },

    async reconcile() {
      const { fetchThreads, fetchAsks } = get();
      await Promise.all([fetchThreads(), fetchAsks(), fetchOwnedLists()]);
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
    },
  };
}
