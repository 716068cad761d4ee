import type { ThreadEvent, ThreadFeedConnected } from '@vorn/gateway-api/thread-events';
import type { DisconnectKind } from '../transport/ws-transport';

export interface ThreadFeedHandlers {
  /** Called for every socket, before its connected frame. */
  onOpen(): void;
  onConnected(frame: ThreadFeedConnected): void;
  onEvent(event: ThreadEvent): void;
  onDisconnect(kind: DisconnectKind): void;
}

/** The live feeds of threads: one reconnecting socket for each. */
export interface ThreadFeedPort {
  /** For a thread that has a socket, replaces its handlers and connects it if it can. */
  open(threadId: string, handlers: ThreadFeedHandlers): void;
  /** Calls no handler. */
  close(threadId: string): void;
  /** There is a new token: revives a socket that the gateway refused. */
  rearm(threadId: string): void;
  /** Threads whose rows must stay loaded. */
  getPinnedThreadIds(): string[];
}
