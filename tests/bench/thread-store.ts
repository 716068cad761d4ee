import { createThreadFeedPort } from '@vorn/client-core/feed/thread-feed-socket';
import { createVornStore } from '@vorn/client-core/store/vorn-store';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { historyEvents, type SampleEvent } from './sample-records';

/** Opens a session's store for a gateway on which every thread has the same long history. */
export function openThreadStore(historyLength: number, pageLength?: number) {
  const history = historyEvents(historyLength);
  return openHistoryStore(() => history, pageLength);
}

/** Opens a session's store for a gateway on which `historyOf` returns each thread's history. */
export function openHistoryStore(
  historyOf: (threadId: string) => SampleEvent[],
  pageLength?: number,
  stream?: HttpPort['stream'],
) {
  return openStore(async (path, query) => {
    const [, threadId] = /^\/api\/tasks\/([^/]+)\/events/.exec(path) ?? [];
    if (!threadId) return { jobs: [], triggers: [], children: [] };
    const before = Number(query.get('before_seq') ?? Number.POSITIVE_INFINITY);
    const after = Number(query.get('after_seq') ?? -1);
    const events = historyOf(threadId).filter(({ seq }) => seq > after && seq < before);
    return JSON.parse(JSON.stringify({ events: events.slice(-(pageLength ?? events.length)) }));
  }, stream);
}

/** Opens a session's store for a gateway that gives these answers. */
export function openStore(
  answer: (path: string, query: URLSearchParams) => Promise<object>,
  stream: HttpPort['stream'] = async function* () {},
) {
  const socket = { close() {} } as WebSocket;
  const store = createVornStore({
    http: {
      json: (_method, path) => answer(path, new URLSearchParams(path.replace(/.*\?/, ''))),
      stream,
    },
    onHttpError: (label, error) => console.error(label, error),
    policyBricks: { noteBuildFloor() {} },
    getDeviceId: async () => null,
    threadFeed: createThreadFeedPort({
      clientVersion: '1.0.0',
      url: (threadId) => `ws://gateway.invalid/${threadId}`,
      token: () => null,
      getPinnedThreadIds: () => [],
      createSocket() {
        setTimeout(() => socket.onopen?.(new Event('open'))); // without an open socket, streamed text is soon dropped
        return socket;
      },
    }),
  });
  return {
    store,
    state: store.getState,
    /** Sends a frame to the thread that was opened last. */
    receive: (data: string) => socket.onmessage?.(new MessageEvent('message', { data })),
  };
}
