import type { AttachmentBlock } from '@vorn/gateway-api/message-blocks';
import type { Slice, VornState } from '../store/vorn-state';
import type { ChatMessage, MessageMap } from './chat-message';

export interface MessagePaging {
  /** There is older history to load. */
  hasOlder: boolean;
  loadingOlder: boolean;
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
  loadMoreMessages(threadId: string): Promise<void>;
  /** Follows a thread from now on: after a send, and after the create of a new thread. */
  armThreadFeed(threadId: string): void;
  /** Keeps a thread's transcript and, while the thread is active, its feed, until as many releases were called. */
  holdThreadFeed(threadId: string): Promise<void>;
  releaseThreadFeed(threadId: string): void;

  insertOptimisticUserMessage(threadId: string, message: OptimisticUserMessage): void;
  /** Removes those that the gateway has not confirmed. */
  dropOptimisticMessages(threadId: string, eventIds: readonly string[]): void;

  /** Closes the sockets until `resumeThreadFeeds`. */
  suspendThreadFeeds(): void;
  resumeThreadFeeds(): void;
  /** There is a new token. */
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

export function selectThreadFeedConnected(state: VornState, threadId: string | null): boolean {
  return threadId !== null && (state.threadFeedConnected.get(threadId) ?? false);
}

/** What the user sent and the gateway has not confirmed. */
export function selectUnpromotedUserMessages(state: VornState, threadId: string): ChatMessage[] {
  const rows = state.messagesByThread.get(threadId)?.values() ?? [];
  return [...rows].filter((row) => row.kind.type === 'user' && row.seq === null);
}

export const createMessagesSlice: Slice<MessagesSlice> = () => () => ({
  messagesByThread: new Map(),
  messagePagingByThread: new Map(),
  threadFeedConnected: new Map(),
  async openThread() {},
  closeThread() {},
  async loadMoreMessages() {},
  armThreadFeed() {},
  async holdThreadFeed() {},
  releaseThreadFeed() {},
  insertOptimisticUserMessage() {},
  dropOptimisticMessages() {},
  suspendThreadFeeds() {},
  resumeThreadFeeds() {},
  rearmThreadFeeds() {},
  resetMessagesRuntime() {},
});
