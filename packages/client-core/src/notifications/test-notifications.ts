/*
 * Builds log rows, a storage in memory and a port without a socket, so that tests can drive
 * notification code by hand. A received row is parsed before it reaches the handlers that were
 * passed to open. Before open and after close, connect and receive deliver nothing.
 */
import { idOf } from '../threads/test-threads';
import { type DurableNotification, parseNotificationFrame } from './notification-frames';
import type { CursorStorage, NotificationHandlers, NotificationPort } from './notification-socket';

/** For tests: a row of the user's log as the gateway sends it. */
export function row(seq: number, type: string, payload: object, acknowledged_at: string | null = null) {
  // Each seq adds one second to the timestamp, so seq 60 is stamped a minute after midnight UTC
  // and time order follows seq order.
  return {
    type,
    durable: true,
    event_id: idOf(1_000_000 + seq),
    seq,
    schema_version: 1,
    timestamp: new Date(Date.UTC(2026, 5, 1) + seq * 1000).toISOString(),
    provenance: { actor: 'system' },
    acknowledged_at,
    payload,
  };
}

/** A thread's change of status. */
export function transitionRow(seq: number, thread: number, payload: object = {}, acknowledged_at?: string) {
  const told = { task_id: idOf(thread), task_event_id: idOf(seq), to_status: 'completed', ...payload };
  // When acknowledged_at is omitted it is undefined here, so the default of row turns it into
  // null.
  return row(seq, 'notification.task_transitioned', told, acknowledged_at);
}

export function notificationOf(frame: object): DurableNotification {
  const notification = parseNotificationFrame(frame);
  if (!notification?.durable) throw new Error('This is no durable notification.');
  return notification;
}

/** A window's storage. It begins with a copy of what another storage holds. */
export function createMemoryStorage(held: Iterable<[string, string]> = []) {
  const entries = new Map(held);
  const storage: CursorStorage = {
    get: async (key) => entries.get(key) ?? null,
    async set(key, value) {
      entries.set(key, value);
    },
    async removeByPrefix(prefix) {
      for (const key of entries.keys()) if (key.startsWith(prefix)) entries.delete(key);
    },
  };
  return { ...storage, entries };
}

/** A port whose frames the test delivers through `handlers`. */
export function createFakeChannel(cursorStorage: CursorStorage = createMemoryStorage()) {
  const channel = {
    visibleThreadId: null as string | null,
    handlers: null as NotificationHandlers | null,
    connect(head_seq: number, user_id = 'grace') {
      channel.handlers?.onConnected({ type: 'connected', user_id, instance_id: null, head_seq, device_id: null });
    },
    // Without handlers the argument is not evaluated either, so a malformed frame throws only
    // while the port is open.
    receive: (frame: object) => channel.handlers?.onDurable(notificationOf(frame)),
  };
  const port: NotificationPort = {
    cursorStorage,
    environment: () => 'production',
    getVisibleThreadId: () => channel.visibleThreadId,
    open(handlers) {
      channel.handlers = handlers;
    },
    close() {
      channel.handlers = null;
    },
    rearm() {},
  };
  // This returns channel itself, not a copy, so the port sees a visibleThreadId that a test sets
  // later.
  return Object.assign(channel, { port });
}
