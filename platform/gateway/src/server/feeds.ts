import type { Gateway } from './gateway';
import { numberFrom } from './pages';
import { closeCodes, type Socket } from './socket';

/** Who caused an event. */
export type Provenance =
  | { actor: 'user'; sender_device_id: string; causation_id?: string }
  | { actor: 'agent' | 'system'; causation_id?: string };

export const byUser = (sender_device_id: string): Provenance => ({ actor: 'user', sender_device_id });

export interface EventDraft {
  type: string;
  payload: object;
  provenance: Provenance;
  event_id?: string;
  parent_event_id?: string;
}

export interface DurableEvent extends EventDraft {
  durable: true;
  event_id: string;
  seq: number;
  schema_version: 1;
  timestamp: string;
  /** When the user read it. Only notifications have this. */
  acknowledged_at?: string;
}

/** The sockets that follow the same log. */
class Channel {
  readonly #sockets = new Set<Socket>();
  #published = 0;

  /** Adds a socket, and sends it `connected` with the current frame number, by which clients notice lost frames. */
  join(socket: Socket, connected: object) {
    this.#sockets.add(socket);
    socket.onClose(() => this.#sockets.delete(socket));
    socket.send({ type: 'connected', ...connected, channel_seq: this.#published });
  }

  /** Sends a frame that has a number, so that clients notice if it gets lost. */
  publish(frame: object) {
    this.#published++;
    this.signal({ ...frame, channel_seq: this.#published });
  }

  /** Sends a frame whose loss doesn't matter. */
  signal(frame: object) {
    for (const socket of this.#sockets) socket.send(frame);
  }

  close() {
    for (const socket of this.#sockets) socket.close(closeCodes.notFound, 'This no longer exists.');
  }
}

/** A durable, numbered log of events for each owner (a thread or a user), and a channel for its live followers. */
export class Feeds {
  readonly #channels = new Map<string, Channel>();

  constructor(
    private readonly gateway: Pick<Gateway, 'store' | 'clock' | 'newId'>,
    private readonly name: string,
  ) {}

  channel(owner: string): Channel {
    const channel = this.#channels.get(owner) ?? new Channel();
    this.#channels.set(owner, channel);
    return channel;
  }

  append(owner: string, draft: EventDraft): DurableEvent {
    const event: DurableEvent = {
      event_id: this.gateway.newId(),
      ...draft,
      durable: true,
      seq: this.head(owner) + 1,
      schema_version: 1,
      timestamp: this.gateway.clock.timestamp(),
    };
    this.gateway.store.write(this.#table(owner), String(event.seq), event);
    this.channel(owner).publish(event);
    return event;
  }

  /** Returns the number of the newest event; -1 if there is none. */
  head(owner: string): number {
    return this.#events(owner).size - 1;
  }

  events(owner: string): IterableIterator<DurableEvent> {
    return this.#events(owner).values();
  }

  /** Replaces an event. Clients only learn of it if the caller publishes something. */
  revise(owner: string, event: DurableEvent) {
    this.gateway.store.write(this.#table(owner), String(event.seq), event);
  }

  /** Deletes the owner's log and disconnects its followers. */
  remove(owner: string) {
    for (const seq of this.#events(owner).keys()) this.gateway.store.write(this.#table(owner), seq);
    this.#channels.get(owner)?.close();
    this.#channels.delete(owner);
  }

  /** Returns the page of the log that `after_seq`, `before_seq`, `order` ("asc" or "desc") and `limit` select. */
  page(owner: string, query: URLSearchParams, usualOrder: 'asc' | 'desc' = 'asc') {
    const first = Math.max(0, numberFrom(query, 'after_seq', -1) + 1);
    const last = Math.min(numberFrom(query, 'before_seq', Infinity) - 1, this.head(owner));
    const limit = numberFrom(query, 'limit', 200);
    const ascending = (query.get('order') ?? usualOrder) === 'asc';
    const count = Math.max(0, Math.min(limit, last - first + 1));
    const events = Array.from({ length: count }, (_, index) =>
      this.#events(owner).get(String(ascending ? first + index : last - index)),
    );
    return { events, has_more: last - first + 1 > count };
  }

  #events(owner: string) {
    return this.gateway.store.read<DurableEvent>(this.#table(owner));
  }

  #table(owner: string) {
    return `${this.name}/${owner}`;
  }
}
