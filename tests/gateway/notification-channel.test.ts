/*
 * Checks that a client catches up with what it wasn't told: once after it was closed, and once
 * after a single push got lost. Changes are made past the client, over plain HTTP calls of the
 * same person, and the client's state is then polled until it agrees with the gateway. The
 * `/_faults` calls make the gateway refuse a request or drop a frame at a chosen moment.
 */
import { randomUUID } from 'node:crypto';
import { createMemoryStorage } from '@vorn/client-core/notifications/test-notifications';
import { openGateway } from '@vorn/gateway/test-client';
import { notifications } from '@vorn/gateway-api/notifications';
import { projects } from '@vorn/gateway-api/projects';
import { expect, test, vi } from 'vitest';
import { openLiveClient } from './live-client';
import { signIn } from './sign-in';

type Person = Awaited<ReturnType<typeof signIn>>;

/** Starts this many threads at once, and returns their ids when the agent has finished all of them. */
async function finishThreads({ client }: Person, count: number) {
  const ids = Array.from({ length: count }, () => randomUUID());
  const feed = client.connect('/ws/notifications');
  // The feed has to be connected before the first thread starts, or a thread could finish
  // unnoticed.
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
  // Both clients share this storage, which makes the second one a later start of the first.
  const cursorStorage = createMemoryStorage();
  const project = await projects.create(http, { name: 'Loom', devices: [] });
  const [read, unread] = [await client.startThread('Read'), await client.startThread('Unread')];
  const before = await openLiveClient(url, { person, cursorStorage });
  await expect.poll(() => [...before.state().unackedSeqByThread.keys()]).toEqual([read, unread]);
  await before.state().acknowledgeThreadNotifications(read);
  before.state().suspendTransport();

  // One of the 60 is read elsewhere, which leaves 59. Together with "Unread" that makes the 60
  // expected below.
  const [readElsewhere = '', ...finished] = await finishThreads(person, 60);
  // The number is an upper bound well above any sequence number reached here; the thread id keeps
  // the other threads unread.
  await notifications.batchAcknowledge(http, 1000, readElsewhere);
  await projects.patch(http, project.id, { name: 'Weaver' });
  await client.call('POST', '/_faults', { match: '^GET /api/notifications', status: 400, code: 'INVALID_REQUEST' });

  const { state } = await openLiveClient(url, { person, cursorStorage });
  await expect.poll(() => state().unackedSeqByThread.size).toBe(60);
  expect([...state().unackedSeqByThread.keys()].sort()).toEqual([unread, ...finished].sort());
  await expect.poll(() => state().projects).toMatchObject([{ id: project.id, name: 'Weaver' }]);
});

test('a change whose push got lost shows as soon as another push comes through', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const url = await openGateway();
  const person = await signIn(url);
  const project = await projects.create(person.http, { name: 'Loom', devices: [] });
  const { state } = await openLiveClient(url, { person });
  const names = () => state().projects.map(({ name }) => name);
  await expect.poll(names).toEqual(['Loom']);

  // The order matters: the dropped frame is that of the renaming, and the push for "Shuttle" then
  // has to bring both changes to light.
  await person.client.call('POST', '/_faults', { match: '/ws/notifications', dropFrames: 1 });
  await projects.patch(person.http, project.id, { name: 'Weaver' });
  await projects.create(person.http, { name: 'Shuttle', devices: [] });
  await expect.poll(() => names().sort()).toEqual(['Shuttle', 'Weaver']);
});
