import type { DisconnectKind } from '../transport/ws-transport';

/** The first frame of every socket. */
export interface NotificationConnected {
  user_id: string;
  /** The newest notification of the user's log. */
  head_seq: number;
  channel_seq?: number;
  /** What the gateway calls the device that this client runs on. */
  device_id: string | null;
}

/** A row of the user's log; `type` says what the payload is. */
export interface DurableNotification {
  type: string;
  durable: true;
  event_id: string;
  seq: number;
  timestamp: string;
  /** Null while unread. */
  acknowledged_at: string | null;
  payload: unknown;
}

/** Pushes a changed record, or a command; never stored. */
export interface NotificationSignal {
  type: string;
  durable: false;
}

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

/** The session's one socket that is not about a single thread. */
export interface NotificationPort {
  /** Replaces the socket of an earlier call. */
  open(handlers: NotificationHandlers): void;
  /** Calls no handler. */
  close(): void;
  /** There is a new token: revives a socket that the gateway refused. */
  rearm(): void;
  cursorStorage: CursorStorage;
  /** The name of the gateway environment. */
  environment(): string;
  /** The thread that the user is looking at. */
  getVisibleThreadId(): string | null;
}
