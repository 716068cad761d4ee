import { createThreadFeedPort } from '@vorn/client-core/feed/thread-feed-port';
import { createVornStore } from '@vorn/client-core/store/vorn-store';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { onTestFinished } from 'vitest';
import { WebSocket as NodeSocket } from 'ws';
import { signIn } from './sign-in';

/** A client of the person's own, as a window has it, which follows the threads that it opens. */
export async function openLiveClient(url: string, { wrap = (http: HttpPort) => http } = {}) {
  const { http, client } = await signIn(url);
  const failures: string[] = [];
  const store = createVornStore({
    http: wrap(http),
    onHttpError: (label, error) => console.error(label, error),
    policyBricks: { noteBuildFloor() {} },
    getDeviceId: async () => client.deviceId,
    threadFeed: createThreadFeedPort({
      clientVersion: '1.0.0',
      url: (threadId) => `${url.replace('http', 'ws')}/ws/tasks/${threadId}`,
      token: () => client.token,
      getPinnedThreadIds: () => [],
      createSocket: (address, protocols) => new NodeSocket(address, protocols) as unknown as WebSocket,
    }),
  });
  store.events.on('opFailed', ({ message }) => failures.push(message));
  store.events.on('sendFailed', ({ message }) => failures.push(message));
  onTestFinished(() => {
    store.getState().suspendThreadFeeds();
    store.getState().dispose();
  });
  return { client, state: store.getState, failures };
}
