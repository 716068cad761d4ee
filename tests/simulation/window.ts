/*
 * Builds the client of one page without a browser: a REST client, sockets and a session runtime
 * that run on a supplied network, clock and source of chance. Signing in has to succeed before the
 * runtime resumes and boots; from then on, events of the store and calls on the returned object
 * drive it. Opening and closing threads changes the set of open pages, the visible thread and the
 * set of threads with missing data, which the feed port, the notification port and the view read
 * back. Once the window has ended, requests for a token are aborted and the sign-in loop stops.
 */
import { selectHasOlderMessages, selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { createThreadFeedPort } from '@vorn/client-core/feed/thread-feed-socket';
import { deriveUIThreadState, isUIThreadStateActive } from '@vorn/client-core/feed/ui-thread-state';
import { type CursorStorage, createNotificationSessionPort } from '@vorn/client-core/notifications/notification-socket';
import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import type { VornStoreEvents } from '@vorn/client-core/store/store-events';
import type { VornStore } from '@vorn/client-core/store/vorn-store';
import {
  findThreadById,
  selectArchivedThreads,
  selectLiveThreadsByRecency,
  workspaceKeyForThread,
} from '@vorn/client-core/threads/thread-selectors';
import { abortError } from '@vorn/gateway-api/abort';
import { onAuthRefresh } from '@vorn/gateway-api/auth-refresh';
import { sleep } from '@vorn/gateway-api/clock';
import { createHttpPort } from '@vorn/gateway-api/http-port';
import { resetPendingCreates } from '@vorn/gateway-api/pending-creates';
import { createFetchPlatform, RestClient, type RestConfig } from '@vorn/gateway-api/rest-client';
import { SessionSchema } from '@vorn/gateway-api/session';
import { createSessionCredential } from '@vorn/renderer/store/gateway/session-credential';
import { createSessionRuntime } from '@vorn/renderer/store/session/session-runtime';
import { watchMessages, watchPrompts } from './flicker';
import type { Network } from './network';
import { viewOf } from './view';
import type { PageClock } from './virtual-time';

export { createMemoryStorage } from '@vorn/client-core/notifications/test-notifications';

// Each window loads its own copy of this module and all its imports, since some keep state, like those of a real page.

interface WindowSurroundings {
  url: string;
  deviceId: string;
  network: Network;
  clock: PageClock;
  random: () => number;
  newId: () => string;
  cursorStorage: CursorStorage;
  /** Returns the token that the machine has stored. */
  readToken(): string;
  log(what: string): void;
}

export type OpenWindow = ReturnType<typeof openWindow>;

const SIGN_IN_RETRY_MS = 2000;
const FRAME_MS = 16;

/** Opens the part of the client that a page keeps running, for the person who is signed in. */
export function openWindow({ url, network, clock, log, ...surroundings }: WindowSurroundings) {
  // The modules stay loaded while a worker plays one seed after another, so creates still pending
  // from an earlier window have to be dropped first.
  resetPendingCreates();
  const credential = createSessionCredential();
  const takeOverToken = () => credential.adopt(surroundings.readToken());
  let isOver = false;
  const config: RestConfig = {
    baseURL: () => url,
    authToken() {
      // A request that asks for its token after the window has ended fails as aborted, as it would
      // on a page that is gone.
      if (isOver) throw abortError();
      return credential.current();
    },
    clientVersion: '1.0.0',
    extraHeaders: {},
    waitForOnline: (timeoutMs) => waitForOnline(network, clock, timeoutMs),
    fetchImpl: network.fetch,
    clock,
    random: surroundings.random,
  };
  const client = new RestClient(createFetchPlatform(config));
  // Ids of the threads whose pages are open. An id can be here while its thread is not in the
  // store; the feed port gets the set as it is, while openedThreads filters it.
  const opened = new Set<string>();
  /** The thread that the user is looking at. */
  let visible: string | null = null;
  /** Threads of which some data could not be fetched. It is fetched again when they are opened. */
  const outdated = new Set<string>();

  const sockets = {
    clientVersion: config.clientVersion,
    connectivity: network.connectivity,
    token: credential.current,
    clock,
    random: surroundings.random,
    createSocket: network.createSocket,
  };
  // Only the first match is replaced, so http becomes ws and https becomes wss.
  const socketUrl = `${url.replace('http', 'ws')}/ws`;
  const runtime = createSessionRuntime({
    token: credential,
    ports: {
      http: createHttpPort(config, client),
      onHttpError(label, error) {
        log(`reports that ${label} failed: ${error}`);
        // A label such as "fetchJobs thread:t1" splits into "fetchJobs" and "t1". The prefix is
        // optional, so "fetchJobs t1" gives the same.
        const [action = '', threadId = ''] = label.split(/ (?:thread:)?/);
        if (/^fetch(Jobs|Triggers|Automations|Child)/.test(action)) outdated.add(threadId);
      },
      policyBricks: { noteBuildFloor() {} },
      getDeviceId: async () => surroundings.deviceId,
      threadFeed: createThreadFeedPort({
        ...sockets,
        url: (threadId) => `${socketUrl}/tasks/${threadId}`,
        getPinnedThreadIds: () => [...opened],
      }),
      notifications: createNotificationSessionPort({
        ...sockets,
        url: () => `${socketUrl}/notifications`,
        cursorStorage: surroundings.cursorStorage,
        environment: () => 'local',
        getVisibleThreadId: () => visible,
      }),
      randomUUID: surroundings.newId,
      clock,
      onNextFrame: (task) => clock.after(FRAME_MS, task),
    },
  });
  const { events, subscribe, getState: state }: VornStore = runtime.store;
  watchPrompts(runtime.store, console.error);
  const vanishedMessages = watchMessages(runtime.store);

  let isRunning = false;
  /** Takes over the machine's token. The session starts, or goes on, as soon as the gateway has accepted it. */
  async function signIn() {
    // Ends the retry loop, which would otherwise go on after the window has ended.
    if (isOver) return;
    takeOverToken();
    try {
      const session = await client.json('GET', '/api/session', undefined, { skipAuthRefresh: true });
      state().applySession(SessionSchema.parse(session));
    } catch {
      // A failed request leads here, and so does an answer that does not fit the schema. The wait
      // runs on the page's clock, and the next attempt reads the stored token anew, so a token
      // replaced meanwhile is picked up.
      await sleep(SIGN_IN_RETRY_MS, undefined, clock);
      return signIn();
    }
    // A later sign-in, as after notificationAuthClosed, only rearms the transport. No await stands
    // between this check and setting the flag, so two sign-ins that overlap cannot both boot the
    // runtime.
    if (isRunning) return state().rearmTransport();
    isRunning = true;
    runtime.resume();
    void runtime.boot();
  }
  onAuthRefresh(async () => takeOverToken());
  events.on('notificationAuthClosed', () => void signIn());
  void signIn();

  const tell = ({ message, error }: VornStoreEvents['opFailed'] | VornStoreEvents['sendFailed']) =>
    log(`tells the user: ${message} (${error})`);
  events.on('opFailed', tell);
  events.on('sendFailed', tell);

  const openedThreads = () => [...opened].filter((id) => findThreadById(state(), id));
  /** Opens a thread's page, and fetches what stands beside the thread. */
  const show = (threadId: string) => {
    opened.add(threadId);
    visible = threadId;
    // Cleared before the fetches start, so that a failure reported by onHttpError can mark the
    // thread again.
    outdated.delete(threadId);
    void state().fetchJobsForThreads([threadId]);
    void state().fetchTriggersForThread(threadId);
    void state().fetchAutomationsForThread(threadId);
  };
  const close = (threadId: string) => {
    opened.delete(threadId);
    if (visible === threadId) visible = null;
    state().closeThread(threadId);
  };
  events.on('threadCreated', ({ threadId }) => show(threadId));
  events.on('threadDeleted', ({ threadIds }) => threadIds.forEach(close));
  events.on('threadRemotelyArchived', ({ threadIds }) => threadIds.forEach(close));
  // Closes the page that threadCreated may have opened for a thread whose creation then failed.
  // Other failed sends leave the page open.
  events.on('sendFailed', ({ kind, threadId }) => kind === 'create' && close(threadId));

  return {
    state,
    subscribe,
    vanishedMessages,
    /** Leaves out threads that no longer exist, even if their pages are open. */
    view: () => viewOf(state(), openedThreads(), outdated),
    opened: openedThreads,
    visible: () => visible,
    workspaceOf: (threadId: string) => workspaceKeyForThread(state(), threadId),
    threads: () => selectLiveThreadsByRecency(state()).map(({ id }) => id),
    archivedThreads: () => selectArchivedThreads(state()).map(({ id }) => id),
    subagents: () =>
      state()
        .threads.filter(({ kind }) => kind === 'subagent')
        .map(({ id }) => id),
    queueIn: (threadId: string) => selectQueuedMessages(state(), threadId),
    /** True while the agent is busy, when the composer queues new messages. */
    isBusy(threadId: string) {
      const { pendingPromptsByThread, outgoingAskByThread } = state();
      // Undefined for a thread that is not in the store; the derived state then rests on the other
      // inputs.
      const status = findThreadById(state(), threadId)?.status;
      const messages = selectThreadMessages(state(), threadId);
      const prompt = pendingPromptsByThread.get(threadId) ?? null;
      const ask = outgoingAskByThread.get(threadId);
      const isAtWork = isUIThreadStateActive(deriveUIThreadState(status, prompt, messages, 0, ask));
      // Queued messages alone are enough: with one in the queue and an inactive thread state, the
      // result is still true.
      return isAtWork || selectQueuedMessages(state(), threadId).length > 0;
    },
    async open(threadId: string) {
      // Runs before anything is awaited, so getVisibleThreadId already names this thread while its
      // messages load.
      show(threadId);
      void state().acknowledgeThreadNotifications(threadId);
      await state().openThread(threadId);
    },
    /** Loads the whole history of a thread. */
    async readAll(threadId: string) {
      // Asks the store anew after each load, so it goes on until no older messages are left, and
      // loads nothing if the history is already complete.
      while (selectHasOlderMessages(state(), threadId)) await state().loadMoreMessages(threadId);
    },
    close,
    end() {
      // Set before the runtime is disposed of, so that a token asked for during disposal is
      // already refused.
      isOver = true;
      runtime.dispose();
    },
  };
}

function waitForOnline({ connectivity }: Network, clock: PageClock, timeoutMs: number) {
  return new Promise<boolean>((resolve) => {
    if (connectivity.isOnline()) return resolve(true);
    // Whichever comes first, the timeout or the network, cancels the other. Neither may call back
    // before both are set up, since this function uses constants that are declared below it.
    const end = (isOnline: boolean) => {
      stopWaiting();
      stopListening();
      resolve(isOnline);
    };
    const stopWaiting = clock.after(timeoutMs, () => end(false));
    const stopListening = connectivity.onOnlineChange(() => end(true));
  });
}
