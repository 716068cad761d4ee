import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import type { MessageFile } from '@vorn/gateway-api/threads';
import type { Slice } from '../store/vorn-state';
import type { TrayPatch } from './tray-patch';

/** Messages that wait until a thread's agent is done: the gateway's own queue, and what the user changes in it. */
export interface MessageQueueSlice {
  /** By thread, in the order in which the agent will take them. */
  serverQueueByThread: ReadonlyMap<string, readonly QueuedMessageInfo[]>;
  /** Changes that the gateway has yet to confirm; `key` is the thread's id. */
  pendingTrayMutations: readonly { id: string; key: string; patch: TrayPatch }[];

  /** Takes the whole queue as the thread's feed tells it on connecting. */
  bootstrapQueue(threadId: string, rows: readonly QueuedMessageInfo[]): void;
  ingestQueuedMessage(threadId: string, row: QueuedMessageInfo): void;
  ingestQueuedRemoval(threadId: string, rowId: string): void;
  /** The message now stands in the thread's log. */
  pruneQueuedOnPromotion(threadId: string, rowId: string): void;
  insertOptimisticQueuedMessage(threadId: string, message: { id: string; text: string; steered?: boolean }): void;
  dropOptimisticQueuedMessage(threadId: string, rowId: string): void;
  /** The thread ended before it took these messages: they wait in the queue again. */
  reclaimUnpromotedToTray(threadId: string): void;

  /** Hands a new message to the agent's running turn. */
  sendSteeredMessage(threadId: string, text: string): Promise<void>;
  steerQueuedMessage(threadId: string, rowId: string): Promise<void>;
  removeQueuedMessage(threadId: string, rowId: string): Promise<void>;
  /** Puts a message in the place of another. */
  reorderQueuedMessages(threadId: string, activeId: string, overId: string): Promise<void>;
  /** Saves an edited message and unlocks it. False: the message still has its old text, and may still be locked. */
  editQueuedMessage(threadId: string, rowId: string, text: string, files: readonly MessageFile[]): Promise<boolean>;
  /** Keeps the message in the queue while it is edited. False: it cannot be edited, or has gone. */
  lockQueuedMessage(threadId: string, rowId: string): Promise<boolean>;
  /** False: the message may still be locked. */
  unlockQueuedMessage(threadId: string, rowId: string): Promise<boolean>;
}

export const createMessageQueueSlice: Slice<MessageQueueSlice> = () => () =>
  ({ serverQueueByThread: new Map(), pendingTrayMutations: [] }) as unknown as MessageQueueSlice;
