import { randomUUID } from 'node:crypto';
import { createNotificationSessionPort } from '@vorn/client-core/notifications/notification-port';
import { createMemoryStorage } from '@vorn/client-core/notifications/test-notifications';
import { createVornStore } from '@vorn/client-core/store/vorn-store';
import { openGateway } from '@vorn/gateway/test-client';
import { notifications } from '@vorn/gateway-api/notifications';
import { projects } from '@vorn/gateway-api/projects';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket as NodeSocket } from 'ws';
import { signIn } from './sign-in';

type Person = Awaited<ReturnType<typeof signIn>>;

/** The person's client, which keeps in `cursorStorage` what outlives it. Answers its store, and what closes it. */
function openClient(url: string, { http, client }: Person, cursorStorage = createMemoryStorage()) {
  const store = createVornStore({
    http,
    onHttpError: (label, error) => console.error(label, error),
    policyBricks: { noteBuildFloor() {} },
    getDeviceId: async () => client.deviceId,
    notifications: createNotificationSessionPort({
      clientVersion: '1.0.0',
      url: () => `${url.replace('http', 'ws')}/ws/notifications`,
      token: () => client.token,
      cursorStorage,
      environment: () => 'local',
      getVisibleThreadId: () => null,
      createSocket: (address, protocols) => new NodeSocket(address, protocols) as unknown as WebSocket,
    }),
  });
  store.getState().connectNotifications();
  const close = () => store.getState().disconnectNotifications();
  onTestFinished(close);
  return { store, state: store.getState, close };
}

/** Starts so many threads at once, and answers their ids when the agent is done with all of them. */
async function finishThreads({ client }: Person, count: number) {
  const ids = Array.from({ length: count }, () => randomUUID());
  const feed = client.connect('/ws/notifications');
  await feed.until(({ type }) => type === 'connected');
  for (const id of ids) await client.call('POST', '/api/tasks', { id, project_id: null, prompt: 'Hello' });
  for (const id of ids) await feed.until(({ payload }) => payload?.task_id === id);
  feed.close();
  return ids;
}

test('a client that was closed finds what happened meanwhile, though the history is refused at first', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const url = await openGateway();
  const person = await signIn(url);
  const { http, client } = person;
  const storage = createMemoryStorage();
  const project = await projects.create(http, { name: 'Loom', devices: [] });
  const [read, unread] = [await client.startThread('Read'), await client.startThread('Unread')];
  const before = openClient(url, person, storage);
  await vi.waitFor(() => expect([...before.state().unackedSeqByThread.keys()]).toEqual([read, unread]));
  await before.state().acknowledgeThreadNotifications(read);
  before.close();

  const [readElsewhere = '', ...finished] = await finishThreads(person, 60);
  await notifications.batchAcknowledge(http, 1000, readElsewhere);
  await projects.patch(http, project.id, { name: 'Weaver' });
  await client.call('POST', '/_faults', { match: '^GET /api/notifications', status: 503, code: 'OVERLOADED' });

  const { state } = openClient(url, person, storage);
  await vi.waitFor(() => expect(state().unackedSeqByThread.size).toBe(60), 10_000);
  expect([...state().unackedSeqByThread.keys()].sort()).toEqual([unread, ...finished].sort());
  await vi.waitFor(() => expect(state().projects).toMatchObject([{ id: project.id, name: 'Weaver' }]));
}, 20_000);

test('a change whose push got lost shows as soon as another push comes through', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const url = await openGateway();
  const person = await signIn(url);
  const project = await projects.create(person.http, { name: 'Loom', devices: [] });
  const { state } = openClient(url, person);
  const names = () => state().projects.map(({ name }) => name);
  await vi.waitFor(() => expect(names()).toEqual(['Loom']));

  await person.client.call('POST', '/_faults', { match: '/ws/notifications', dropFrames: 1 });
  await projects.patch(person.http, project.id, { name: 'Weaver' });
  await projects.create(person.http, { name: 'Shuttle', devices: [] });
  await vi.waitFor(() => expect(names().sort()).toEqual(['Shuttle', 'Weaver']));
});
