import type { StoreApi } from 'zustand/vanilla';
import type { SessionClock } from './session-clock';
import { shareNextRun, untilAnswered } from './turns';
import type { VornState } from './vorn-store';

/** What concerns the whole store, from the session's start to its end. */
export interface SessionActions {
  /** Those that could not be loaded when last they were asked for. They are tried again. */
  failedLists: ReadonlySet<ListName>;

  /** Opens the session's sockets, or those that were open before `suspendTransport`. */
  resumeTransport(): void;
  suspendTransport(): void;
  /** There is a new token: revives sockets that the gateway refused, and leaves the others alone. */
  rearmTransport(): void;
  /** Begins to fetch every list, and resolves once the first screen has what can be had of it in a few seconds. */
  boot(): Promise<void>;
  /** Fetches every list that pushes keep current, since some may have been missed, and what no push tells of. */
  reconcile(): Promise<void>;
  /** Ends all that goes on in the background. The store is not used again. */
  dispose(): void;
}

/** Without them the first screen would show an empty account. */
const FIRST_LISTS = ['threads', 'projects', 'workspaces'] as const;
const OTHER_LISTS = ['asks', 'briefing', 'catalog', 'devices', 'models', 'session', 'usage', 'userSettings'] as const;
type ListName = (typeof FIRST_LISTS | typeof OTHER_LISTS)[number];

const RETRY_MS = 5000;
const MAX_RETRY_MS = 300_000;

export function createSessionActions(
  set: StoreApi<VornState>['setState'],
  get: () => VornState,
  clock: SessionClock,
): SessionActions {
  /** Each returns whether it has the list, and sees to it that one which is on its way comes before the next. */
  const fetches: Record<ListName, () => Promise<boolean>> = {
    threads: () => get().fetchThreads(),
    projects: shareNextRun(clock, () => get().fetchProjects()),
    workspaces: shareNextRun(clock, () => get().fetchWorkspaces()),
    asks: () => get().fetchAsks(),
    briefing: () => get().fetchBriefing(),
    catalog: () => get().fetchCatalog(),
    devices: shareNextRun(clock, () => get().fetchDevices()),
    models: shareNextRun(clock, () => get().fetchModels()),
    session: () => get().fetchSession(),
    usage: () => get().fetchUsage(),
    userSettings: () => get().fetchUserSettings(),
  };
  const cancelRetries = new Map<ListName, () => void>();
  let isSuspended = false;

  function showFailed(name: ListName, hasFailed: boolean) {
    const { failedLists } = get();
    if (failedLists.has(name) === hasFailed) return;
    const others = [...failedLists].filter((other) => other !== name);
    set({ failedLists: new Set(hasFailed ? [...others, name] : others) });
  }

  async function fetchList(name: ListName, retryMs: number) {
    cancelRetries.get(name)?.();
    const isFetched = await fetches[name]();
    showFailed(name, !isFetched);
    cancelRetries.get(name)?.();
    if (isFetched || isSuspended) return;
    const retry = () => void fetchList(name, Math.min(retryMs * 2, MAX_RETRY_MS));
    cancelRetries.set(name, clock.after(retryMs, retry));
  }

  async function fetchLists(names: readonly ListName[]) {
    await Promise.all(names.map((name) => fetchList(name, RETRY_MS)));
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
    failedLists: new Set(),

    resumeTransport() {
      isSuspended = false;
      get().connectNotifications();
      get().resumeThreadFeeds();
    },

    suspendTransport() {
      isSuspended = true;
      for (const cancelRetry of cancelRetries.values()) cancelRetry();
      get().disconnectNotifications();
      get().suspendThreadFeeds();
    },

    rearmTransport() {
      get().rearmNotifications();
      get().rearmThreadFeeds();
    },

    boot() {
      const isFirstScreenThere = fetchLists(FIRST_LISTS);
      void fetchLists(OTHER_LISTS);
      return untilAnswered(isFirstScreenThere, clock);
    },

    reconcile() {
      refreshFollowedThreads();
      return fetchLists([...FIRST_LISTS, ...OTHER_LISTS]);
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
