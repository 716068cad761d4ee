import { isDeepStrictEqual } from 'node:util';
import type { Feeds } from '../server/feeds';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import type { Message } from './messages';
import type { Threads } from './threads';

interface QueuedMessage extends Message {
  /** The agent takes steered messages first. */
  state: 'queued' | 'steered';
  steered_at: string | null;
  sort_key: number;
  /** Whether somebody is editing the message, which then has to wait. */
  locked: boolean;
  updated_at: string;
}

/** The messages of each thread that the agent hasn't taken yet. */
export class MessageQueue {
  readonly #feeds: Feeds;

  constructor(
    private readonly gateway: Gateway,
    { records, feeds }: Threads,
  ) {
    this.#feeds = feeds;
    records.onRemove((_, { id }) => {
      for (const row of this.list(id)) this.drop(id, row.id);
    });
  }

  /** Returns the messages in the order in which the agent takes them. */
  list(threadId: string): QueuedMessage[] {
    return [...this.#rows(threadId).values()].sort(inDrainOrder);
  }

  /** Returns the message that the agent takes next. */
  next(threadId: string): QueuedMessage | undefined {
    return this.list(threadId).find((row) => !row.locked);
  }

  has(threadId: string, id: string): boolean {
    return this.#rows(threadId).has(id);
  }

  get(threadId: string, id: string): QueuedMessage {
    const row = this.#rows(threadId).get(id);
    if (!row) throw new GatewayError(404, 'MESSAGE_NOT_FOUND', 'This message does not wait any more.');
    return row;
  }

  add(threadId: string, message: Message, state: QueuedMessage['state']) {
    const lastKey = Math.max(0, ...this.list(threadId).map((row) => row.sort_key));
    this.#put(threadId, {
      ...message,
      state,
      steered_at: state === 'steered' ? this.#steeringTime(threadId) : null,
      sort_key: lastKey + 1,
      locked: false,
    });
  }

  /** Changes a message. Clients repeat a request whose answer they missed; the repetition changes nothing. */
  change(threadId: string, id: string, changes: Partial<QueuedMessage>): QueuedMessage {
    const row = this.get(threadId, id);
    const changed = { ...row, ...changes };
    return isDeepStrictEqual(changed, row) ? row : this.#put(threadId, changed);
  }

  /** Moves the message before all that are not steered. */
  steer(threadId: string, id: string) {
    if (this.get(threadId, id).steered_at) return;
    this.change(threadId, id, { state: 'steered', steered_at: this.#steeringTime(threadId) });
  }

  /** Turns steered messages into waiting ones, since the turn that they were meant for is over. */
  pause(threadId: string) {
    for (const { id, steered_at } of this.list(threadId)) {
      if (steered_at) this.change(threadId, id, { state: 'queued', steered_at: null });
    }
  }

  /** Moves a waiting message next to another. Steered messages keep the order in which they were steered. */
  move(threadId: string, id: string, anchorId: string, side: 'before' | 'after') {
    const waiting = this.list(threadId).filter((row) => !row.steered_at);
    const moved = waiting.find((row) => row.id === id);
    const others = waiting.filter((row) => row !== moved);
    const anchor = others.findIndex((row) => row.id === anchorId);
    if (!moved || anchor < 0) {
      throw new GatewayError(409, 'MESSAGE_NOT_MOVABLE', 'Only messages that wait can change places.');
    }
    const keys = waiting.map((row) => row.sort_key);
    others.splice(side === 'before' ? anchor : anchor + 1, 0, moved);
    for (const [place, row] of others.entries()) {
      if (row.sort_key !== keys[place]) this.change(threadId, row.id, { sort_key: keys[place] });
    }
  }

  /** Removes a message without telling clients. They learn of it from the event that records the message. */
  drop(threadId: string, id: string) {
    this.gateway.store.write(this.#table(threadId), id);
  }

  remove(threadId: string, id: string) {
    this.drop(threadId, this.get(threadId, id).id);
    this.#feeds.channel(threadId).signal({ type: 'task.queued_message_removed', durable: false, id });
  }

  #put(threadId: string, content: Omit<QueuedMessage, 'updated_at'>): QueuedMessage {
    const { store, clock } = this.gateway;
    const row = { ...content, updated_at: clock.timestampAfter(this.#rows(threadId).get(content.id)?.updated_at) };
    store.write(this.#table(threadId), row.id, row);
    this.#feeds.channel(threadId).signal({ type: 'task.queued_message', durable: false, message: row });
    return row;
  }

  /** Returns a time after that of all messages steered before. */
  #steeringTime(threadId: string): string {
    const last = this.list(threadId).findLast(({ steered_at }) => steered_at);
    return this.gateway.clock.timestampAfter(last?.steered_at);
  }

  #rows(threadId: string) {
    return this.gateway.store.read<QueuedMessage>(this.#table(threadId));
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
