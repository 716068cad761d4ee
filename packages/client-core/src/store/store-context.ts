import { type Clock, systemClock } from '@vorn/gateway-api/clock';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import type { OutputPlace } from '../automation/output-in-turns';
import type { GitPort } from '../devices/git-port';
import type { ThreadFeedPort } from '../feed/thread-feed-socket';
import type { NotificationPort } from '../notifications/notification-socket';
import { createDelivery, type Delivery } from '../sending/delivery';
import { createSessionClock, type SessionClock } from './session-clock';
import { VornStoreEventBus } from './store-events';
import { moduleDefaults, type StoreModules } from './store-modules';
import { resolveUuidMint, type UuidMint } from './uuid-mint';

/** All that the domain store needs of its host. */
export interface StorePorts {
  http: HttpPort;
  /** Reports a failure that the user isn't told of. `label` is the name of the action, with its key if it has one. */
  onHttpError(label: string, error: unknown): void;
  policyBricks: {
    /** The lowest client version that the gateway accepts. */
    noteBuildFloor(minVersion: string | null): void;
  };
  /** Resolves to null when this machine's id isn't available. */
  getDeviceId(): Promise<string | null>;
  /** Each of the next three turns on a module, which is off without its port. */
  git?: GitPort;
  threadFeed?: ThreadFeedPort;
  notifications?: NotificationPort;
  randomUUID?: UuidMint;
  clock?: Clock;
  /** Calls the task once, before the window is next drawn. Without this, tasks run at once. */
  onNextFrame?(task: () => void): void;
  /**
   * Keeps the window open until the promise settles. `text` is what the user would have to write again if it were lost;
   * it may be empty. Texts that come with the versions on which they may be based aren't held here: their fields keep them
   * until they are saved. Without this port, the window may close at any time.
   */
  holdWindowFor?(save: Promise<unknown>, text?: { text: string; threadId: string | null }): void;
  /** Waits until one more job's output may be read. Without this, all are read at once. */
  takeOutputPlace?(signal?: AbortSignal): Promise<OutputPlace>;
}

/** What every slice of a store is built with. */
export interface StoreContext {
  ports: StorePorts;
  events: VornStoreEventBus;
  modules: StoreModules;
  uuid: UuidMint;
  clock: SessionClock;
  delivery: Delivery;
}

export function createStoreContext(ports: StorePorts, modules: Partial<StoreModules> = {}): StoreContext {
  const sessionClock = createSessionClock(ports.clock ?? systemClock);
  return {
    ports,
    events: new VornStoreEventBus(),
    modules: { ...moduleDefaults, ...modules },
    uuid: resolveUuidMint(ports),
    clock: sessionClock,
    delivery: createDelivery(sessionClock),
  };
}
