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
  /** When the user read it; of notifications alone. */
  acknowledged_at?: string;
}

/** The sockets that follow one thing live. */
class Channel {
  readonly #sockets = new Set<Socket>();
  #published = 0;

  /** Sends `connected` with the counter from which the socket can tell a lost frame, then all that is published. */
  join(socket: Socket, connected: object) {
    this.#sockets.add(socket);
    socket.onClose(() => this.#sockets.delete(socket));
    socket.send({ type: 'connected', ...connected, channel_seq: this.#published });
  }

  /** For frames that must not get lost unnoticed. */
  publish(frame: object) {
    this.#published++;
    this.signal({ ...frame, channel_seq: this.#published });
  }

  /** For frames that nobody misses once they are past. */
  signal(frame: object) {
    for (const socket of this.#sockets) socket.send(frame);
  }

  close() {
    for (const socket of this.#sockets) socket.close(closeCodes.notFound, 'This no longer exists.');
  }
}

/** A durable, numbered log of events for each owner (a thread, a user), and the channel on which it is followed. */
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

  /** The number of the newest event; -1 before the first. */
  head(owner: string): number {
    return this.#events(owner).size - 1;
  }

  events(owner: string): IterableIterator<DurableEvent> {
    return this.#events(owner).values();
  }

  /** Takes the place of the event with its number. Clients hear of it only by what the caller publishes. */
  revise(owner: string, event: DurableEvent) {
    this.gateway.store.write(this.#table(owner), String(event.seq), event);
  }

  /** Forgets the owner's log and sends away who follows it. */
  remove(owner: string) {
    for (const seq of this.#events(owner).keys()) this.gateway.store.write(this.#table(owner), seq);
    this.#channels.get(owner)?.close();
    this.#channels.delete(owner);
  }

  /** Reads the query parameters `after_seq`, `before_seq`, `order` ("asc" or "desc") and `limit`. */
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
