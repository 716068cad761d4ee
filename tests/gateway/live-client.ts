/*
 * Puts together a client store as a window would have it, with an HTTP port, a feed for threads
 * and a session for notifications, all signed in as one person. The transport is resumed before
 * the function returns, and is suspended and disposed of when the test finishes, so this has to be
 * called from within a running test.
 */
import { createThreadFeedPort } from '@vorn/client-core/feed/thread-feed-socket';
import { createNotificationSessionPort } from '@vorn/client-core/notifications/notification-socket';
import { createMemoryStorage } from '@vorn/client-core/notifications/test-notifications';
import { createVornStore } from '@vorn/client-core/store/vorn-store';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { onTestFinished } from 'vitest';
import { WebSocket as NodeSocket } from 'ws';
import { signIn } from './sign-in';

/** Opens a client with all the sockets of a window. It signs in a new person, unless `person` is given. */
export async function openLiveClient(
  url: string,
  {
    person = null as Awaited<ReturnType<typeof signIn>> | null,
    wrap = (http: HttpPort) => http,
    /** Storage that outlives the window. */
    cursorStorage = createMemoryStorage(),
  } = {},
) {
  const { http, client } = person ?? (await signIn(url));
  const sockets = {
    clientVersion: '1.0.0',
    token: () => client.token,
    createSocket(address: string, protocols: string[]) {
      const socket = new NodeSocket(address, protocols);
      // Node throws an "error" event that has no listener.
      socket.on('error', () => {}); // "close" follows
      return socket as unknown as WebSocket;
    },
  };
  const socketUrl = `${url.replace('http', 'ws')}/ws`;
  let isOver = false;
  const store = createVornStore({
    http: wrap(http),
    onHttpError(label, error) {
      if (!isOver) console.error(label, error);
    },
    policyBricks: { noteBuildFloor() {} },
    getDeviceId: async () => client.deviceId,
    threadFeed: createThreadFeedPort({
      ...sockets,
      url: (threadId) => `${socketUrl}/tasks/${threadId}`,
      getPinnedThreadIds: () => [],
    }),
    notifications: createNotificationSessionPort({
      ...sockets,
      url: () => `${socketUrl}/notifications`,
      cursorStorage,
      environment: () => 'local',
      getVisibleThreadId: () => null,
    }),
  });
  // Callers get this same array, so it goes on filling while the test runs.
  const failures: string[] = [];
  store.events.on('opFailed', ({ message }) => failures.push(message));
  store.events.on('sendFailed', ({ message }) => failures.push(message));
  const state = store.getState;
  state().resumeTransport();
  onTestFinished(() => {
    // Set first, so that requests broken off by the teardown aren't logged as errors.
    isOver = true;
    state().suspendTransport();
    state().dispose();
  });
  return { client, store, state, failures };
}
