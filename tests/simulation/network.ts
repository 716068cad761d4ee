import type { Connectivity } from '@vorn/client-core/transport/connectivity';
import type { Way } from '@vorn/gateway/in-process';
import type { Dice } from './dice';
import type { Journal } from './journal';
import { failedToFetch, requestTroubles, type Trip, travel } from './request-troubles';
import { SimulatedSocket } from './simulated-socket';
import type { VirtualTime } from './virtual-time';

/** What all machines of a run share. */
export interface World {
  time: VirtualTime;
  dice: Dice;
  journal: Journal;
  /** The gateway's address, and how it is reached. */
  url: string;
  way: Way;
}

const GOOD_DELAYS_MS: readonly [number, number] = [5, 60];

/** A page's network: `fetch` and sockets like a browser's, and all that can go wrong with them. */
export class Network {
  /** How long a message takes one way, from the shortest to the longest. */
  delaysMs = GOOD_DELAYS_MS;
  /** The share of requests that fail in some way. */
  trouble = 0;
  refusesSockets = false;
  sockets: SimulatedSocket[] = [];
  #isOnline = true;
  /** Counts how often all connections have broken off. */
  #breaks = 0;
  #hasEnded = false;
  readonly #onlineListeners = new Set<(online: boolean) => void>();
  readonly #resumeListeners = new Set<() => void>();
  readonly #answerListeners = new Set<() => void>();

  constructor(
    private readonly world: World,
    private readonly owner: { name: string; expiredTokens: ReadonlySet<string> },
  ) {}

  readonly connectivity: Connectivity = {
    isOnline: () => this.#isOnline,
    onOnlineChange: (listener) => subscribe(this.#onlineListeners, listener),
    onResume: (listener) => subscribe(this.#resumeListeners, listener),
    onAnswer: (listener) => subscribe(this.#answerListeners, listener),
    tellOfAnswer: () => {
      for (const listener of [...this.#answerListeners]) listener();
    },
  };

  setOnline(isOnline: boolean) {
    if (isOnline === this.#isOnline) return;
    this.#isOnline = isOnline;
    this.breakOff();
    for (const listener of [...this.#onlineListeners]) listener(isOnline);
  }

  /** Breaks off all connections. Neither end is told. */
  breakOff() {
    this.#breaks++;
    for (const socket of this.sockets) socket.fallSilent();
  }

  /** The machine has woken up. */
  resume() {
    this.breakOff();
    for (const listener of [...this.#resumeListeners]) listener();
  }

  /** Ends all trouble. The page must still recover from what went wrong before. */
  heal() {
    this.delaysMs = GOOD_DELAYS_MS;
    this.trouble = 0;
    this.refusesSockets = false;
    for (const socket of this.sockets) socket.framesToLose = 0;
    this.setOnline(true);
  }

  /** The page is gone, and nothing reaches it any more. */
  end() {
    this.#hasEnded = true;
    for (const socket of this.sockets) if (socket.isInUse) socket.close();
  }

  readonly fetch = async (input: RequestInfo | URL, init: RequestInit = {}): Promise<Response> => {
    const { dice, journal } = this.world;
    const url = String(input);
    const name = `${init.method} ${url.slice(this.world.url.length)} ${init.body ?? ''}`;
    const trouble = dice.hits(this.trouble) ? dice.pickWeighted(requestTroubles) : undefined;
    journal.add(this.owner.name, `${name} ${trouble?.name ?? ''}`);
    const trip = this.#startTrip(url, init);
    try {
      const answer = await Promise.race([trouble ? trouble.meet(trip) : travel(trip), givenUp(init.signal)]);
      journal.add(this.owner.name, `${name} → ${answer.status}`);
      this.connectivity.tellOfAnswer();
      return answer;
    } catch (error) {
      journal.add(this.owner.name, `${name} → ${error}`);
      throw error;
    }
  };

  readonly createSocket = (url: string, [scheme = '', token = '']: string[]) => {
    const { way, time, journal } = this.world;
    const address = this.refusesSockets ? new URL('/nowhere', url).href : url;
    const gatewayEnd = way.createSocket(address, [scheme, this.#asKnown(token)]);
    const path = new URL(url).pathname;
    const link = {
      after: time.after,
      delay: () => this.#delay(),
      log: (what: string) => journal.add(this.owner.name, `${path} ${what}`),
    };
    const socket = new SimulatedSocket(gatewayEnd, link, path);
    this.sockets = [...this.sockets.filter(({ isInUse }) => isInUse), socket];
    return socket as unknown as WebSocket;
  };

  #startTrip(url: string, init: RequestInit): Trip {
    const { dice, time, way } = this.world;
    const breaks = this.#breaks;
    const wait = (ms: number) => new Promise<void>((resolve) => void time.after(ms, resolve));
    const headers = new Headers(init.headers);
    const token = headers.get('authorization')?.replace('Bearer ', '') ?? '';
    return {
      dice,
      wait,
      cross: async () => {
        await wait(this.#delay());
        if (this.#hasEnded) await new Promise(() => {});
        if (!this.#isOnline || this.#breaks !== breaks) throw failedToFetch();
      },
      send: () => {
        headers.set('authorization', `Bearer ${this.#asKnown(token)}`);
        return way.fetch(url, { ...init, headers });
      },
    };
  }

  #delay() {
    return this.world.dice.between(...this.delaysMs);
  }

  /** Returns the token, or one that the gateway doesn't know if it has expired. */
  #asKnown(token: string) {
    return this.owner.expiredTokens.has(token) ? 'expired' : token;
  }
}

function givenUp(signal?: AbortSignal | null) {
  return new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
}

function subscribe<Listener>(listeners: Set<Listener>, listener: Listener) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
