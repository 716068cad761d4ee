import type { StoreApi } from 'zustand/vanilla';
import type { StoreContext } from './store-context';
import { shareNextRun, untilAnswered } from './take-turns';
import type { VornState } from './vorn-store';

/** Actions that concern the whole store. */
export interface SessionActions {
  /** The lists whose latest request failed. They are requested again. */
  failedLists: ReadonlySet<ListName>;

  /** Opens the session's sockets, or those that were open before `suspendTransport`. */
  resumeTransport(): void;
  suspendTransport(): void;
  /** Call this after the token has changed: sockets that the gateway refused connect again, and others stay open. */
  rearmTransport(): void;
  /** Begins to fetch every list. Resolves once the first screen has its lists, or after a few seconds without them. */
  boot(): Promise<void>;
  /** Fetches the lists again that pushes keep current: some pushes may have been missed. */
  reconcile(): Promise<void>;
  /** Fetches the lists again whose latest request failed, without waiting for their turn. */
  retryFailedLists(): Promise<void>;
  /** Ends all work in the background. The store must not be used afterwards. */
  dispose(): void;
}

/** The lists without which the first screen would show an empty account. */
const FIRST_LISTS = ['threads', 'projects', 'workspaces'] as const;
/** Pushes keep these current, like the first ones. */
const PUSHED_LISTS = ['asks', 'devices'] as const;
/** Whoever needs these as they are now fetches them again. */
const OTHER_LISTS = ['briefing', 'catalog', 'models', 'usage', 'userSettings'] as const;
type ListName = (typeof FIRST_LISTS | typeof PUSHED_LISTS | typeof OTHER_LISTS)[number];

const RETRY_MS = 5000;
const MAX_RETRY_MS = 300_000;

export function createSessionActions(
  set: StoreApi<VornState>['setState'],
  get: () => VornState,
  { clock, delivery }: StoreContext,
): SessionActions {
  /** Each returns whether it has the list, and waits for an earlier request of the same list. */
  const fetches: Record<ListName, () => Promise<boolean>> = {
    threads: () => get().fetchThreads(),
    projects: shareNextRun(clock, () => get().fetchProjects()),
    workspaces: shareNextRun(clock, () => get().fetchWorkspaces()),
    asks: () => get().fetchAsks(),
    briefing: () => get().fetchBriefing(),
    catalog: () => get().fetchCatalog(),
    devices: shareNextRun(clock, () => get().fetchDevices()),
    models: shareNextRun(clock, () => get().fetchModels()),
    usage: () => get().fetchUsage(),
    userSettings: () => get().fetchUserSettings(),
  };
  /** The next request of each list that failed. */
  const retries = new Map<ListName, { run(): Promise<void>; cancel(): void }>();
  let isSuspended = false;

  function showFailed(name: ListName, hasFailed: boolean) {
    const { failedLists } = get();
    if (failedLists.has(name) === hasFailed) return;
    const others = [...failedLists].filter((other) => other !== name);
    set({ failedLists: new Set(hasFailed ? [...others, name] : others) });
  }

  async function fetchList(name: ListName, retryMs: number) {
    retries.get(name)?.cancel();
    const isFetched = await fetches[name]();
    showFailed(name, !isFetched);
    retries.get(name)?.cancel();
    if (isFetched || isSuspended) return;
    const run = () => fetchList(name, Math.min(retryMs * 2, MAX_RETRY_MS));
    retries.set(name, { run, cancel: clock.after(retryMs, () => void run()) });
  }

  async function fetchLists(names: readonly ListName[]) {
    await Promise.all(names.map((name) => fetchList(name, RETRY_MS)));
  }

  /** Fetches the lists that are loaded only for threads on the screen. Pushes keep them current afterwards. */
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
      for (const { cancel } of retries.values()) cancel();
      retries.clear();
      get().disconnectNotifications();
      get().suspendThreadFeeds();
    },

    rearmTransport() {
      get().rearmNotifications();
      get().rearmThreadFeeds();
    },

    boot() {
      const isFirstScreenThere = fetchLists(FIRST_LISTS);
      void fetchLists([...PUSHED_LISTS, ...OTHER_LISTS]);
      return untilAnswered(isFirstScreenThere, clock);
    },

    reconcile() {
      refreshFollowedThreads();
      return fetchLists([...FIRST_LISTS, ...PUSHED_LISTS]);
    },

    async retryFailedLists() {
      await Promise.all([...get().failedLists].map((name) => retries.get(name)?.run()));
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
      state.resetThreadsRuntime();
      state.resetUserSettingsRuntime();
      delivery.end();
      clock.end();
    },
  };
}
