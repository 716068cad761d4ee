import { createNotificationSessionPort } from '@vorn/client-core/notifications/notification-socket';
import { createVornStore } from '@vorn/client-core/store/vorn-store';
import { median } from './bench-row';
import { threadRecords } from './sample-records';

const RUNS = 9;
const PUSHES = 500;

/** Returns the milliseconds for the change of one thread, from the frame's text to the store. */
export default async function measure({ few, many }: { few: number; many: number }) {
  const inFew = await openStore(few);
  const inMany = await openStore(many);
  const times = Array.from({ length: RUNS }, (_, run) => ({ few: inFew(run), many: inMany(run) }));
  return { few: median(times.map((time) => time.few)), many: median(times.map((time) => time.many)) };
}

/** Returns a function that changes threads all over the list, and returns how long that takes. */
async function openStore(count: number) {
  const records = threadRecords(count);
  const socket = { close() {} } as WebSocket;
  const store = createVornStore({
    http: {
      async json(_method, path) {
        const query = new URLSearchParams(path.replace(/.*\?/, ''));
        const offset = Number(query.get('offset'));
        // With offset 200 and limit 100 this returns records 200 to 299, and past the end an empty
        // page.
        return { tasks: records.slice(offset, offset + Number(query.get('limit'))) };
      },
      async *stream() {},
    },
    onHttpError: (label, error) => console.error(label, error),
    policyBricks: { noteBuildFloor() {} },
    getDeviceId: async () => null,
    notifications: createNotificationSessionPort({
      clientVersion: '1.0.0',
      url: () => 'ws://gateway.invalid',
      token: () => null,
      createSocket: () => socket,
      cursorStorage: { get: async () => null, set: async () => {}, removeByPrefix: async () => {} },
      environment: () => 'local',
      getVisibleThreadId: () => null,
    }),
  });
  // The list must be loaded first, since the pushes change threads that the store already has.
  await store.getState().fetchThreads();
  store.getState().connectNotifications();

  return (run: number) => {
    const frames = Array.from({ length: PUSHES }, (_, push) => {
      // The stride shares no factor with 100 or 10 000, so no thread repeats before all had a
      // turn. Among 10 000, the first pushes hit 0, 7919 and 5838.
      const task = { ...records[(push * 7919) % count], title: `${run}, ${push}`, updated_at: '2027-01-01T00:00:00Z' };
      // Frames are made into text before the clock starts, as this would be the server's work.
      return JSON.stringify({ type: 'task.updated', durable: false, task });
    });
    globalThis.gc?.(); // so that garbage of earlier runs isn't collected in this one
    const start = performance.now();
    for (const data of frames) socket.onmessage?.(new MessageEvent('message', { data }));
    const time = performance.now() - start;
    // The last push has a title of its own, which shows that the frames arrived; without a handler
    // on the socket, the loop would be fast and do nothing.
    const isTaken = store.getState().threads.some(({ title }) => title === `${run}, ${PUSHES - 1}`);
    if (store.getState().threads.length !== count || !isTaken) throw new Error('The store missed a push.');
    return time / PUSHES;
  };
}
