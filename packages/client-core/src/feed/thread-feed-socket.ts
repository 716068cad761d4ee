import { notifyClientRetired } from '@vorn/gateway-api/lockout-signals';
import {
  parseThreadEvent,
  parseThreadFeedConnected,
  type ThreadEvent,
  type ThreadFeedConnected,
} from '@vorn/gateway-api/thread-events';
import {
  CLIENT_RETIRED_CLOSE_CODE,
  type DisconnectKind,
  WsTransport,
  type WsTransportOptions,
} from '../transport/ws-transport';

export interface ThreadFeedHandlers {
  /** Called for every socket, before its connected frame. */
  onOpen(): void;
  onConnected(frame: ThreadFeedConnected): void;
  onEvent(event: ThreadEvent): void;
  onDisconnect(kind: DisconnectKind): void;
}

/** The live feeds of threads: one reconnecting socket for each. */
export interface ThreadFeedPort {
  /**
   * Opens the thread's feed. If it is open already, its handlers are replaced, and a socket that waits, is paused or
   * has stopped connects at once.
   */
  open(threadId: string, handlers: ThreadFeedHandlers): void;
  /** Closes the feed without a call of its handlers. */
  close(threadId: string): void;
  /** Call this after the token has changed: a socket that the gateway refused connects again. */
  rearm(threadId: string): void;
  /** Threads whose rows must stay loaded. */
  getPinnedThreadIds(): string[];
}

export interface ThreadFeedPortConfig extends WsTransportOptions {
  url(threadId: string): string;
  token(): string | null;
  getPinnedThreadIds(): string[];
}

export function createThreadFeedPort({
  url,
  token,
  getPinnedThreadIds,
  ...transportOptions
}: ThreadFeedPortConfig): ThreadFeedPort {
  const transports = new Map<string, WsTransport>();

  return {
    open(threadId, handlers) {
      const known = transports.get(threadId);
      const transport = known ?? new WsTransport(transportOptions);
      transport.onConnect = () => handlers.onOpen();
      transport.onMessage = (frame) => handOn(frame, handlers);
      transport.onDisconnect = (code, _reason, kind) => {
        if (code === CLIENT_RETIRED_CLOSE_CODE) notifyClientRetired();
        handlers.onDisconnect(kind);
      };
      if (known) {
        known.rearm();
      } else {
        transports.set(threadId, transport);
        transport.connect(() => url(threadId), token);
      }
    },
    close(threadId) {
      transports.get(threadId)?.disconnect();
      transports.delete(threadId);
    },
    rearm(threadId) {
      transports.get(threadId)?.rearm();
    },
    getPinnedThreadIds,
  };
}

function handOn(frame: unknown, handlers: ThreadFeedHandlers) {
  if (typeof frame !== 'object' || frame === null) return;
  if ('type' in frame && frame.type === 'connected') {
    const connected = parseThreadFeedConnected(frame);
    if (connected) handlers.onConnected(connected);
    else console.warn('[thread-feed] malformed connected frame', frame);
    return;
  }
  const event = parseThreadEvent(frame);
  if (event) handlers.onEvent(event);
  else console.warn('[thread-feed] malformed event', frame);
}
