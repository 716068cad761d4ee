import type { AttachmentBlock } from '@vorn/gateway-api/message-blocks';
import { isPendingCreate } from '@vorn/gateway-api/pending-creates';
import { threads } from '@vorn/gateway-api/threads';
import { shallow } from 'zustand/vanilla/shallow';
import type { Slice, VornState } from '../store/vorn-store';
import { findThreadById } from '../threads/thread-selectors';
import type { ChatMessage, MessageMap } from './chat-message';
import { addMessageInto, patchMessageInto, patchToolCall } from './message-rows';
import { createEventSideEffects } from './thread-event-effects';
import { ThreadFeedSession } from './thread-feed-session';
import { ThreadTranscript } from './thread-transcript';
import type { ToolCallInfo } from './tool-call-info';
import { isToolRunning } from './tool-call-state';

export interface MessagePaging {
  /** Whether there is older history to load. */
  hasOlder: boolean;
  loadingOlder: boolean;
  /** Whether the history could not be read so far. It is requested again and again. */
  hasFailed: boolean;
}

/** A message of this client that the gateway has yet to confirm. */
export interface OptimisticUserMessage {
  /** The client event id that goes to the gateway with the message. */
  eventId: string;
  content: string;
  attachments?: AttachmentBlock[];
  imageBlobs?: { blob_id: string; mime_type: string }[];
}

/** The transcripts of the threads that the user looks at or looked at lately, kept up to date by their feeds. */
export interface MessagesSlice {
  /** By thread. A thread without an entry is not loaded. */
  messagesByThread: ReadonlyMap<string, MessageMap>;
  messagePagingByThread: ReadonlyMap<string, MessagePaging>;
  /** Whether the thread's socket is open; no entry when it needs none. */
  threadFeedConnected: ReadonlyMap<string, boolean>;

  /** The user opens the thread's page: loads its history and follows it. */
  openThread(threadId: string): Promise<void>;
  closeThread(threadId: string): void;
  /** Returns whether a page came. */
  loadMoreMessages(threadId: string): Promise<boolean>;
  /**
   * Follows a thread from now on. Called after a message was sent, and after a new thread was created, with the message
   * that began it.
   */
  armThreadFeed(threadId: string, firstMessageId?: string): void;
  /** Tells whether somebody reads the thread further up than at its end. What they read then stays. */
  noteReader(threadId: string, isAbove: boolean): void;
  /** Keeps the thread's transcript loaded and current until `releaseThreadFeed` was called as often. */
  holdThreadFeed(threadId: string): Promise<void>;
  releaseThreadFeed(threadId: string): void;
  /** Takes in all that the thread's log has by now, whatever the socket has told. Returns false if it can't be read. */
  readThreadLog(threadId: string): Promise<boolean>;
  /** Whether the thread's log is known to hold more than the transcript, and is being read. */
  isThreadFeedBehind(threadId: string): boolean;
  /** The last place in the thread's log up to which the transcript knows it; -1 if it knows nothing. */
  headSeqOf(threadId: string): number;

  insertOptimisticUserMessage(threadId: string, message: OptimisticUserMessage): void;
  /** Shows in a question's card what the user has answered, until the log tells. Null takes it back. */
  showAnswers(threadId: string, toolUseId: string, answers: readonly (string | null)[] | null): void;
  /** Removes those of the messages that the gateway has not confirmed. */
  dropOptimisticMessages(threadId: string, eventIds: readonly string[]): void;

  /** Closes the sockets until `resumeThreadFeeds`. */
  suspendThreadFeeds(): void;
  resumeThreadFeeds(): void;
  /** Call this after the token has changed: feeds that the gateway refused connect again. */
  rearmThreadFeeds(): void;
  resetMessagesRuntime(): void;
}

export function selectThreadMessages(state: VornState, threadId: string): MessageMap | undefined {
  return state.messagesByThread.get(threadId);
}

export function selectHasOlderMessages(state: VornState, threadId: string | null): boolean {
  return threadId !== null && (state.messagePagingByThread.get(threadId)?.hasOlder ?? false);
}

export function selectLoadingOlderMessages(state: VornState, threadId: string | null): boolean {
  return threadId !== null && (state.messagePagingByThread.get(threadId)?.loadingOlder ?? false);
}

export function selectHistoryFailed(state: VornState, threadId: string): boolean {
  return state.messagePagingByThread.get(threadId)?.hasFailed ?? false;
}

export function selectThreadFeedConnected(state: VornState, threadId: string | null): boolean {
  return threadId !== null && (state.threadFeedConnected.get(threadId) ?? false);
}

/** What the user sent and the gateway has not confirmed. */
export function selectUnpromotedUserMessages(state: VornState, threadId: string): ChatMessage[] {
  const rows = state.messagesByThread.get(threadId)?.values() ?? [];
  return [...rows].filter((row) => row.kind.type === 'user' && row.seq === null);
}

/** How many transcripts are kept. There are more only while all of them are needed. */
const LOADED_THREAD_CAP = 24;

/** A thread whose transcript is kept. */
interface KeptThread {
  transcript: ThreadTranscript;
  isOpen: boolean;
  holds: number;
  /** Whether the thread should have a socket. */
  isFollowed: boolean;
  /** Null without a socket, as while the feeds are suspended. */
  session: ThreadFeedSession | null;
}

export const createMessagesSlice: Slice<MessagesSlice> = (context) => (set, get) => {
  const { ports, modules, clock } = context;
  const feed = modules.threadFeed ? ports.threadFeed : undefined;
  /** The least recently needed thread comes first. */
  const keptThreads = new Map<string, KeptThread>();
  let isSuspended = false;

  const applyEventSideEffects = createEventSideEffects(context, get, (threadId, toolUseId) =>
    keptThreads.get(threadId)?.transcript.reducer.messageIdFor(toolUseId),
  );

  function showRows(threadId: string, rows: MessageMap) {
    set((state) => ({ messagesByThread: withEntry(state.messagesByThread, threadId, rows) }));
  }

  function showPaging(threadId: string, change: Partial<MessagePaging>) {
    const known = get().messagePagingByThread.get(threadId) ?? {
      hasOlder: false,
      loadingOlder: false,
      hasFailed: false,
    };
    const paging = { ...known, ...change };
    if (shallow(known, paging)) return;
    set((state) => ({ messagePagingByThread: withEntry(state.messagePagingByThread, threadId, paging) }));
  }

  function showConnected(threadId: string, isConnected: boolean) {
    set((state) => ({ threadFeedConnected: withEntry(state.threadFeedConnected, threadId, isConnected) }));
  }

  function createTranscript(threadId: string): ThreadTranscript {
    const transcript: ThreadTranscript = new ThreadTranscript(threadId, {
      async fetchPage(query) {
        // The words of some rows depend on whether the thread is a subagent's, which its record tells.
        const record = findThreadById(get(), threadId) ? undefined : get().fetchThread(threadId);
        const [page] = await Promise.all([threads.listEvents(ports.http, threadId, query), record]);
        return page;
      },
      readRows: () => selectThreadMessages(get(), threadId),
      commitRows(rows) {
        showRows(threadId, rows);
        showPaging(threadId, { hasOlder: transcript.hasOlder, ...(transcript.isLoaded && { hasFailed: false }) });
      },
      applyEffect: (event, effect) => applyEventSideEffects(event, threadId, effect),
      isSubagent: () => (findThreadById(get(), threadId)?.parentThreadId ?? null) !== null,
      clock,
    });
    return transcript;
  }

  /** Keeps a thread that is needed now. Others may be forgotten to make room for it. */
  function keep(threadId: string): KeptThread {
    const thread = keptThreads.get(threadId) ?? {
      transcript: createTranscript(threadId),
      isOpen: false,
      holds: 0,
      isFollowed: false,
      session: null,
    };
    keptThreads.delete(threadId);
    makeRoom();
    keptThreads.set(threadId, thread);
    return thread;
  }

  /** Forgets threads that nobody needs until there is room for one more. */
  function makeRoom() {
    const excess = keptThreads.size + 1 - LOADED_THREAD_CAP;
    if (excess <= 0) return;
    const pinned = new Set(feed?.getPinnedThreadIds());
    const unneeded = [...keptThreads].flatMap(([id, { holds }]) => (holds > 0 || pinned.has(id) ? [] : [id]));
    const forgotten = unneeded.slice(0, excess);
    for (const threadId of forgotten) forget(threadId);
    set((state) => ({
      messagesByThread: without(state.messagesByThread, forgotten),
      messagePagingByThread: without(state.messagePagingByThread, forgotten),
    }));
  }

  function forget(threadId: string) {
    unfollow(threadId);
    keptThreads.get(threadId)?.transcript.close();
    keptThreads.delete(threadId);
  }

  /** Resolves when the history has been loaded; at once for a thread that is followed already. */
  async function follow(threadId: string) {
    const thread = keep(threadId);
    thread.isFollowed = true;
    // The gateway refuses a socket for a thread that it doesn't have yet. `armThreadFeed` is called once the thread is
    // created.
    if (!feed || isSuspended || isPendingCreate(threadId)) return;
    const isNew = thread.session === null;
    thread.session ??= new ThreadFeedSession(
      thread.transcript,
      clock,
      (error) => {
        ports.onHttpError('hydrateHistory', error);
        if (!thread.transcript.isLoaded) showPaging(threadId, { hasFailed: true });
      },
      ports.onNextFrame ?? ((task) => task()),
    );
    const { session } = thread;
    feed.open(threadId, {
      onOpen() {
        session.handleSocketOpen();
        showConnected(threadId, true);
      },
      onConnected(frame) {
        session.handleConnected(frame);
        get().bootstrapQueue(threadId, frame.queued_messages);
        void get().fetchChildThreads(threadId);
        void get().fetchJobsForThread(threadId);
        void get().fetchTriggersForThread(threadId);
        void get().fetchAutomationsForThread(threadId);
      },
      onEvent: (event) => session.handleLiveEvent(event),
      onDisconnect(kind) {
        session.isBeginning = false;
        showConnected(threadId, false);
        if (kind === 'terminal') unfollow(threadId);
      },
    });
    if (isNew) await session.read();
  }

  function unfollow(threadId: string) {
    const thread = keptThreads.get(threadId);
    if (!thread?.isFollowed) return;
    thread.isFollowed = false;
    closeSocket(threadId, thread);
  }

  function closeSocket(threadId: string, thread: KeptThread) {
    feed?.close(threadId);
    thread.session?.close();
    thread.session = null;
    set((state) => ({ threadFeedConnected: without(state.threadFeedConnected, [threadId]) }));
  }

  const followedThreads = () => [...keptThreads].filter(([, { isFollowed }]) => isFollowed);

  return {
    messagesByThread: new Map(),
    messagePagingByThread: new Map(),
    threadFeedConnected: new Map(),

    async openThread(threadId) {
      if (!feed) return;
      keep(threadId).isOpen = true;
      void get().fetchChildThreads(threadId);
      await Promise.all([follow(threadId), get().fetchThread(threadId)]);
    },

    closeThread(threadId) {
      const thread = keptThreads.get(threadId);
      if (!thread) return;
      thread.isOpen = false;
      if (thread.holds === 0) unfollow(threadId);
    },

    async loadMoreMessages(threadId) {
      const thread = keptThreads.get(threadId);
      const canLoad = selectHasOlderMessages(get(), threadId) && !selectLoadingOlderMessages(get(), threadId);
      if (!thread || !canLoad) return false;
      showPaging(threadId, { loadingOlder: true });
      let hasCome = true;
      try {
        await thread.transcript.loadOlder();
      } catch (error) {
        ports.onHttpError('loadMoreMessages', error);
        hasCome = false;
      }
      if (keptThreads.get(threadId) === thread) showPaging(threadId, { loadingOlder: false });
      return hasCome;
    },

    armThreadFeed(threadId, firstMessageId) {
      if (!feed) return;
      const rows = new Map(selectThreadMessages(get(), threadId));
      const first = rows.get(firstMessageId ?? '');
      if (first) showRows(threadId, rows.set(first.id, { ...first, seq: 0 })); // the log begins with it
      keep(threadId).isOpen = true; // until its page is left
      void follow(threadId);
    },

    noteReader(threadId, isAbove) {
      const thread = keptThreads.get(threadId);
      if (thread) thread.transcript.isReadAbove = isAbove;
    },

    async holdThreadFeed(threadId) {
      if (!feed) return;
      const thread = keep(threadId);
      thread.holds++;
      if (thread.holds > 1) return;
      await follow(threadId);
    },

    releaseThreadFeed(threadId) {
      const thread = keptThreads.get(threadId);
      if (!thread || thread.holds === 0) return;
      thread.holds--;
      if (thread.holds === 0 && !thread.isOpen) unfollow(threadId);
    },

    async readThreadLog(threadId) {
      await get().holdThreadFeed(threadId);
      const isRead = await keptThreads.get(threadId)?.session?.read();
      get().releaseThreadFeed(threadId);
      return isRead ?? false;
    },

    isThreadFeedBehind: (threadId) => keptThreads.get(threadId)?.session?.isBehind ?? false,
    headSeqOf: (threadId) => keptThreads.get(threadId)?.transcript.headSeq ?? -1,

    insertOptimisticUserMessage(threadId, { eventId, content, attachments = [], imageBlobs = [] }) {
      const text = content.trim();
      if (text === '' && attachments.length === 0 && imageBlobs.length === 0) return;
      const rows = new Map(selectThreadMessages(get(), threadId));
      addMessageInto(rows, {
        kind: { type: 'user' },
        content: text,
        threadId,
        eventId,
        seq: null,
        timestamp: new Date(clock.now()),
        ...(attachments.length > 0 && { attachments }),
        ...(imageBlobs.length > 0 && { imageBlobs }),
      });
      showRows(threadId, rows);
    },

    showAnswers(threadId, toolUseId, answers) {
      const rows = new Map(selectThreadMessages(get(), threadId));
      const rowId = keptThreads.get(threadId)?.transcript.reducer.messageIdFor(toolUseId) ?? '';
      const given = answers?.map((answer) => answer ?? '');
      const resultMetadata = given && { type: 'ask_user' as const, answers: given };
      const answer = (call: ToolCallInfo) => (isToolRunning(call) ? { ...call, resultMetadata } : call);
      if (patchMessageInto(rows, rowId, (row) => patchToolCall(row, toolUseId, answer))) showRows(threadId, rows);
    },

    dropOptimisticMessages(threadId, eventIds) {
      const rows = selectThreadMessages(get(), threadId);
      const dropped = eventIds.filter((id) => rows?.get(id)?.seq === null);
      if (rows && dropped.length > 0) showRows(threadId, without(rows, dropped));
    },

    suspendThreadFeeds() {
      isSuspended = true;
      for (const [threadId, thread] of followedThreads()) closeSocket(threadId, thread);
    },

    resumeThreadFeeds() {
      isSuspended = false;
      for (const [threadId] of followedThreads()) void follow(threadId);
    },

    rearmThreadFeeds() {
      for (const [threadId] of followedThreads()) feed?.rearm(threadId);
    },

    resetMessagesRuntime() {
      isSuspended = true;
      for (const threadId of [...keptThreads.keys()]) forget(threadId);
    },
  };
};

function withEntry<Value>(map: ReadonlyMap<string, Value>, key: string, value: Value): ReadonlyMap<string, Value> {
  return map.get(key) === value ? map : new Map(map).set(key, value);
}

function without<Value>(map: ReadonlyMap<string, Value>, keys: readonly string[]): ReadonlyMap<string, Value> {
  if (!keys.some((key) => map.has(key))) return map;
  const rest = new Map(map);
  for (const key of keys) rest.delete(key);
  return rest;
}
