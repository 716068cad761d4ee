/*
 * Drives the notification port through fake sockets and checks which handlers hear what. The
 * handlers write to one list, so a test sees the order of calls as well as their content. Frames
 * enter as JSON through the newest socket's onmessage, as a browser would deliver them.
 */
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { onClientRetired } from '@vorn/gateway-api/lockout-signals';
import { expect, test, vi } from 'vitest';
import { idOf } from '../threads/test-threads';
import { createNotificationSessionPort, type NotificationHandlers } from './notification-socket';
import { createMemoryStorage, transitionRow } from './test-notifications';

/** An open port, what its handlers heard, and its sockets. */
function setUp() {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard: unknown[] = [];
  const sockets: WebSocket[] = [];
  const handlers: NotificationHandlers = {
    onConnected: ({ head_seq }) => heard.push(`connected at ${head_seq}`),
    onDurable: ({ seq }) => heard.push(`notification ${seq}`),
    onSignal: ({ type }) => heard.push(type),
    onChannelAnomaly: (kind) => heard.push(kind),
    onDisconnect: (code, kind) => heard.push(`${code} ${kind}`),
  };
  const port = createNotificationSessionPort({
    clientVersion: '1.0.0',
    clock: createDrivenClock(),
    url: () => 'ws://gateway/ws/notifications',
    token: () => 'token',
    cursorStorage: createMemoryStorage(),
    environment: () => 'local',
    getVisibleThreadId: () => null,
    createSocket() {
      // The transport puts its own handlers on this object; the tests call them to play the
      // gateway.
      const socket = { close() {} } as unknown as WebSocket;
      sockets.push(socket);
      return socket;
    },
  });
  port.open(handlers);
  const receive = (frame: unknown) => sockets.at(-1)?.onmessage?.({ data: JSON.stringify(frame) } as MessageEvent);
  return { port, handlers, heard, sockets, receive };
}

const connected = { type: 'connected', user_id: 'grace', head_seq: 4, channel_seq: 10 };

test('sorts the frames, and tells of lost ones before it reads the frame that shows the gap', () => {
  const { heard, receive } = setUp();
  receive({ ...connected, user_id: null });
  receive(connected);
  receive({ ...transitionRow(5, 1), channel_seq: 11 });
  // After 11 comes 13, so 12 was lost. The gap is told although the frame's type is unknown, and
  // 13 still counts, so that 14 shows no second gap.
  receive({ type: 'no such thing', channel_seq: 13 });
  receive({ type: 'device.removed', durable: false, device_id: idOf(1), channel_seq: 14 });
  // Without a channel_seq there is nothing to compare, so this reports no anomaly.
  receive({ type: 'session.revoked', durable: false });
  receive(null);
  expect(heard).toEqual(['connected at 4', 'notification 5', 'gap', 'device.removed', 'session.revoked']);
});

test('replaces its socket, and locks the client when the gateway no longer serves it', () => {
  const { port, handlers, heard, sockets, receive } = setUp();
  const [first] = sockets;
  port.open(handlers);
  // Opening again closes the earlier transport first, which leaves the old socket without a
  // handler and reports no disconnect.
  expect([sockets.length, first?.onmessage]).toEqual([2, null]);
  receive(connected);

  const retired = vi.fn();
  onClientRetired(retired);
  // One close has two effects: the retired signal, sent without versions, and the call of
  // onDisconnect.
  sockets[1]?.onclose?.({ code: 4426, reason: '' } as CloseEvent);
  expect(retired).toHaveBeenCalledWith({ minVersion: null, currentVersion: null });
  expect(heard).toEqual(['connected at 4', '4426 terminal']);
});
