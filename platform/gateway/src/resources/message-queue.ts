import type { Feeds } from '../frame/feeds';
import type { Store } from '../frame/store';
import type { Message } from './messages';

export interface QueuedMessage extends Message {
  /** A steered message goes to the agent before those that merely wait. */
  state: 'queued' | 'steered';
  steered_at: string | null;
  sort_key: number;
  locked: boolean;
  updated_at: string;
}

/** The messages of each thread that the agent has not taken yet. */
export class MessageQueue {
  constructor(
    private readonly store: Store,
    private readonly feeds: Feeds,
  ) {}

  /** In the order in which the agent takes them. */
  list(threadId: string): QueuedMessage[] {
    return [...this.#rows(threadId).values()].sort(inDrainOrder);
  }

  has(threadId: string, id: string): boolean {
    return this.#rows(threadId).has(id);
  }

  add(threadId: string, message: Message, state: QueuedMessage['state']) {
    const now = new Date().toISOString();
    const lastKey = Math.max(0, ...this.list(threadId).map((row) => row.sort_key));
    const row: QueuedMessage = {
      ...message,
      state,
      steered_at: state === 'steered' ? now : null,
      sort_key: lastKey + 1,
      locked: false,
      updated_at: now,
    };
    this.store.write(this.#table(threadId), row.id, row);
    this.feeds.channel(threadId).signal({ type: 'task.queued_message', durable: false, message: row });
  }

  /** For a message whose own event tells the clients that it left the queue. */
  drop(threadId: string, id: string) {
    this.store.write(this.#table(threadId), id);
  }

  #rows(threadId: string) {
    return this.store.read<QueuedMessage>(this.#table(threadId));
  }

  #table(threadId: string) {
    return `queues/${threadId}`;
  }
}

function inDrainOrder(a: QueuedMessage, b: QueuedMessage): number {
  if (a.steered_at && b.steered_at) return a.steered_at.localeCompare(b.steered_at);
  if (a.steered_at || b.steered_at) return a.steered_at ? -1 : 1;
  return a.sort_key - b.sort_key;
}
