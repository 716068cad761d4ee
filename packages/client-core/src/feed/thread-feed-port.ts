import { notifyClientRetired } from '@vorn/gateway-api/lockout-signals';
import {
  parseThreadEvent,
  parseThreadFeedConnected,
  type ThreadEvent,
  type ThreadFeedConnected,
} from '@vorn/gateway-api/thread-events';
import { type DisconnectKind, WsTransport, type WsTransportOptions } from '../transport/ws-transport';

export interface ThreadFeedHandlers {
  /** Called for every socket, before its connected frame. */
  onOpen(): void;
  onConnected(frame: ThreadFeedConnected): void;
  /** Events that came shortly after each other, in their order. */
  onEvents(events: readonly ThreadEvent[]): void;
  onDisconnect(kind: DisconnectKind): void;
}

/** The live feeds of threads: one reconnecting socket for each. */
export interface ThreadFeedPort {
  /** For a thread that has a socket, replaces its handlers; one that waits, paused or stopped connects at once. */
  open(threadId: string, handlers: ThreadFeedHandlers): void;
  /** Calls no handler. */
  close(threadId: string): void;
  /** There is a new token: revives a socket that the gateway refused. */
  rearm(threadId: string): void;
  /** Threads whose rows must stay loaded. */
  getPinnedThreadIds(): string[];
}

export interface ThreadFeedPortConfig extends WsTransportOptions {
  url(threadId: string): string;
  token(): string | null;
  getPinnedThreadIds(): string[];
  /**
   * Calls the task once, before the window is next drawn. Events wait for that, since an agent writes faster than a busy
   * window can draw. Without it, each is handed on at once.
   */
  onNextFrame?(task: () => void): void;
}

interface Feed {
  transport: WsTransport;
  handlers: ThreadFeedHandlers;
  /** Events that have yet to be handed on. */
  news: ThreadEvent[];
}

const CLIENT_RETIRED_CLOSE_CODE = 4426;

export function createThreadFeedPort({
  url,
  token,
  getPinnedThreadIds,
  onNextFrame = (task) => task(),
  ...transportOptions
}: ThreadFeedPortConfig): ThreadFeedPort {
  const feeds = new Map<string, Feed>();

  function take(feed: Feed, frame: unknown) {
    if (typeof frame !== 'object' || frame === null) return;
    if ('type' in frame && frame.type === 'connected') {
      const connected = parseThreadFeedConnected(frame);
      if (connected) feed.handlers.onConnected(connected);
      else console.warn('[thread-feed] malformed connected frame', frame);
      return;
    }
    const event = parseThreadEvent(frame);
    if (!event) console.warn('[thread-feed] malformed event', frame);
    else if (feed.news.push(event) === 1) onNextFrame(() => handOnNews(feed));
  }

  return {
    open(threadId, handlers) {
      const known = feeds.get(threadId);
      if (known) {
        known.handlers = handlers;
        return known.transport.rearm();
      }
      const transport = new WsTransport(transportOptions);
      const feed: Feed = { transport, handlers, news: [] };
      feeds.set(threadId, feed);
      transport.onConnect = () => feed.handlers.onOpen();
      transport.onMessage = (frame) => take(feed, frame);
      transport.onDisconnect = (code, _reason, kind) => {
        if (code === CLIENT_RETIRED_CLOSE_CODE) notifyClientRetired();
        handOnNews(feed);
        feed.handlers.onDisconnect(kind);
      };
      transport.connect(() => url(threadId), token);
    },
    close(threadId) {
      const feed = feeds.get(threadId);
      if (!feed) return;
      feeds.delete(threadId);
      feed.transport.disconnect();
      feed.news = [];
    },
    rearm(threadId) {
      feeds.get(threadId)?.transport.rearm();
    },
    getPinnedThreadIds,
  };
}

function handOnNews(feed: Feed) {
  const { news } = feed;
  feed.news = [];
  if (news.length > 0) feed.handlers.onEvents(news);
}
