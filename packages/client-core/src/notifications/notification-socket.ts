import { notifyClientRetired } from '@vorn/gateway-api/lockout-signals';
import { ChannelSeqTracker } from '../transport/channel-seq-tracker';
import {
  CLIENT_RETIRED_CLOSE_CODE,
  type DisconnectKind,
  WsTransport,
  type WsTransportOptions,
} from '../transport/ws-transport';
import {
  type DurableNotification,
  type NotificationConnected,
  type NotificationSignal,
  parseNotificationConnected,
  parseNotificationFrame,
} from './notification-frames';

export interface NotificationHandlers {
  onConnected(frame: NotificationConnected): void;
  onDurable(notification: DurableNotification): void;
  onSignal(signal: NotificationSignal): void;
  /** Frames were lost, or the gateway's counter started again: cached records may be out of date. */
  onChannelAnomaly(kind: 'gap' | 'reset'): void;
  /** `code` is absent when this side dropped the socket. */
  onDisconnect(code: number | undefined, kind: DisconnectKind): void;
}

/** Keeps how far the user's log was read, across restarts. Each call may fail. */
export interface CursorStorage {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  removeByPrefix(prefix: string): Promise<void>;
}

/** What the port knows of its surroundings. Code that opens the port reads it there, too. */
interface NotificationSurroundings {
  cursorStorage: CursorStorage;
  /** The name of the gateway environment. */
  environment(): string;
  /** The thread that the user is looking at. */
  getVisibleThreadId(): string | null;
}

/** The session's one socket that is not about a single thread. */
export interface NotificationPort extends NotificationSurroundings {
  /** Replaces the socket of an earlier call. */
  open(handlers: NotificationHandlers): void;
  /** Closes the socket without a call of its handlers. */
  close(): void;
  /** Call this after the token has changed: a socket that the gateway refused connects again. */
  rearm(): void;
}

/** `url` and `token` are asked again for every socket. */
interface NotificationPortConfig extends NotificationSurroundings, Omit<WsTransportOptions, 'maxReconnectDelay'> {
  url(): string;
  token(): string | null;
}

const MAX_RECONNECT_DELAY_MS = 300_000;

export function createNotificationSessionPort(config: NotificationPortConfig): NotificationPort {
  const { url, token, cursorStorage, environment, getVisibleThreadId, ...transportOptions } = config;
  let transport: WsTransport | null = null;

  const close = () => {
    transport?.disconnect();
    transport = null;
  };

  return {
    cursorStorage,
    environment,
    getVisibleThreadId,
    close,
    rearm: () => transport?.rearm(),
    open(handlers) {
      close();
      transport = new WsTransport({ ...transportOptions, maxReconnectDelay: MAX_RECONNECT_DELAY_MS });
      transport.onMessage = frameReader(handlers);
      transport.onDisconnect = (code, _reason, kind) => {
        if (code === CLIENT_RETIRED_CLOSE_CODE) notifyClientRetired();
        handlers.onDisconnect(code, kind);
      };
      transport.connect(url, token);
    },
  };
}

function frameReader(handlers: NotificationHandlers) {
  const tracker = new ChannelSeqTracker();

  return (value: unknown) => {
    if (typeof value !== 'object' || value === null) return;
    const raw: { type?: unknown; channel_seq?: unknown } = value;
    if (raw.type === 'connected') {
      const connected = parseNotificationConnected(raw);
      if (!connected) return console.warn('[notification] malformed connected frame', raw);
      tracker.seed(connected.channel_seq ?? -1);
      return handlers.onConnected(connected);
    }
    // Frames that can't be read count, too: otherwise their numbers would look like lost frames.
    const anomaly = tracker.observe(typeof raw.channel_seq === 'number' ? raw.channel_seq : undefined);
    if (anomaly) handlers.onChannelAnomaly(anomaly);
    const frame = parseNotificationFrame(raw);
    if (!frame) console.warn('[notification] malformed frame', raw);
    else if (frame.durable) handlers.onDurable(frame);
    else handlers.onSignal(frame);
  };
}
