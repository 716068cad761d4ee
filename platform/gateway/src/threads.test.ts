import { appendFileSync, mkdtempSync, rmSync, statSync, truncateSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openGateway, send, TestClient } from './test-client';

const isDurable = (frame: { durable?: boolean }) => frame.durable;
const hasEnded = (frame: { type: string; payload?: { to_status: string } }) =>
  frame.type === 'task.transitioned' && frame.payload?.to_status !== 'running';

/** Starts a thread whose agent has finished its answer, and connects to the thread's feed. */
async function followThread() {
  const client = await TestClient.signIn(await openGateway());
  const id = await client.startThread('Hello');
  const feed = client.connect(`/ws/tasks/${id}`);
  const connected = await feed.until(({ type }) => type === 'connected');
  return { client, id, feed, connected };
}

test('a thread is followed live as its log tells it', async () => {
  const { client, id, feed, connected } = await followThread();
  const eventId = crypto.randomUUID();
  await client.call('POST', `/api/tasks/${id}/messages`, { prompt: 'Once more', client_event_id: eventId });
  await feed.until(hasEnded);

  const live = feed.frames.filter(isDurable);
  expect(live[0]).toMatchObject({ type: 'user.message', event_id: eventId, payload: { text: 'Once more' } });
  expect(live.map(({ channel_seq }) => channel_seq - connected.channel_seq)).toEqual(live.map((_, index) => index + 1));
  const page = await client.call('GET', `/api/tasks/${id}/events?after_seq=${connected.head_seq}&limit=200`);
  expect(page.body).toEqual({ events: live.map(({ channel_seq, ...event }) => event), has_more: false });

  const answer = live.find(({ type }) => type === 'agent.message');
  const streamed = feed.frames.filter(({ type, event_id }) => type === 'task.stream' && event_id === answer.event_id);
  expect(streamed.map(({ chunk }) => chunk).join('')).toBe(answer.payload.text);
});

test('what is said while the agent works is answered in turn, each message once', async () => {
  const { client, id, feed } = await followThread();
  const say = (prompt: string, queued: boolean, client_event_id: string = crypto.randomUUID()) =>
    client.call('POST', `/api/tasks/${id}/messages`, { prompt, queued, client_event_id });

  const repeated = crypto.randomUUID();
  await say('first', false, repeated);
  await say('first', false, repeated);
  await say('third', true, id);
  await say('third', true, id);
  await say('second', false);
  const late = await client.connect(`/ws/tasks/${id}`).until(({ type }) => type === 'connected');
  expect(late.queued_messages).toMatchObject([
    { text: 'second', state: 'steered' },
    { text: 'third', state: 'queued', id },
  ]);
  await feed.until(hasEnded);
  const said = feed.frames.filter(({ type }) => type === 'user.message').map(({ payload }) => payload.text);
  expect(said).toEqual(['first', 'second', 'third']);
});

test('whoever connects in the middle of an answer misses nothing of it', async () => {
  const client = await TestClient.signIn(await openGateway());
  const id = await client.startThread('Hello');
  await client.call('POST', `/api/tasks/${id}/messages`, { prompt: 'Once more' });
  const first = client.connect(`/ws/tasks/${id}`);
  await first.until(({ type }) => type === 'task.stream');
  const late = client.connect(`/ws/tasks/${id}`);
  const { partial_steps } = await late.until(({ type }) => type === 'connected');
  const answer = await late.until(({ type }) => type === 'agent.message');
  const rest = late.frames.filter(({ type }) => type === 'task.stream').map(({ chunk }) => chunk);
  expect(partial_steps).toMatchObject([{ event_id: answer.event_id }]);
  expect(partial_steps[0].text + rest.join('')).toBe(answer.payload.text);
});

test('a cancelled agent keeps what it had written', async () => {
  const { client, id, feed } = await followThread();
  await client.call('POST', `/api/tasks/${id}/messages`, { prompt: 'Once more' });
  await feed.until(({ type }) => type === 'task.stream');
  await client.call('POST', `/api/tasks/${id}/cancel`);
  expect(await feed.until(hasEnded)).toMatchObject({ payload: { to_status: 'cancelled' } });
  const streamed = feed.frames.filter(({ type }) => type === 'task.stream').map(({ chunk }) => chunk);
  const aborted = feed.frames.find(({ type }) => type === 'agent.message_aborted');
  expect(aborted.payload).toMatchObject({ reason: 'cancelled', text: streamed.join('') });
});

test('a client hears of a change of status while the record it has is older', async () => {
  const client = await TestClient.signIn(await openGateway());
  const news = client.connect('/ws/notifications');
  await news.until(({ type }) => type === 'connected');
  const id = await client.startThread('Hello');
  await news.until(({ task }) => task?.status === 'completed');
  const [before, transition, after] = news.frames.slice(-3);
  expect(transition).toMatchObject({ type: 'notification.task_transitioned', payload: { task_id: id } });
  expect(Date.parse(transition.timestamp)).toBeGreaterThan(Date.parse(before.task.updated_at));
  expect(after.task).toMatchObject({ status: 'completed', updated_at: transition.timestamp });
});

test('what waits in a cancelled thread waits until the user steers it', async () => {
  const { client, id, feed } = await followThread();
  const [first, second] = [crypto.randomUUID(), crypto.randomUUID()];
  const say = (prompt: string, body = {}) => client.call('POST', `/api/tasks/${id}/messages`, { prompt, ...body });
  const update = (messageId: string, changes: object) =>
    client.call('PATCH', `/api/tasks/${id}/messages/${messageId}`, changes);
  const isBusy = async () => (await client.call('GET', `/api/tasks/${id}`)).body.task.status === 'running';
  await say('Once more');
  await say('second', { client_event_id: second, queued: true });
  await say('first', { client_event_id: first });
  await client.call('POST', `/api/tasks/${id}/cancel`);

  await update(second, { lock: true });
  expect((await update(second, { prompt: 'second, better', lock: false })).body).toMatchObject({ state: 'queued' });
  expect(await isBusy()).toBe(false);
  await update(first, { steer: true });
  expect(await isBusy()).toBe(true);
  await feed.until(({ payload }) => payload?.to_status === 'completed');
  const said = feed.frames.filter(({ type }) => type === 'user.message').map(({ payload }) => payload.text);
  expect(said).toEqual(['Once more', 'first', 'second, better']);
});

test('a thread that is deleted while the agent works takes its followers and its log with it', async () => {
  const { client, id, feed } = await followThread();
  await client.call('POST', `/api/tasks/${id}/messages`, { prompt: 'Once more' });
  await feed.until(({ type }) => type === 'task.stream');
  await client.call('POST', '/api/workspaces/batch-delete', { workspace_ids: [id] });
  expect(await feed.closed).toBe(4004);

  await client.call('POST', '/api/tasks', { id, prompt: 'Again' });
  const { events } = (await client.call('GET', `/api/tasks/${id}/events`)).body;
  expect(events).toMatchObject([{ seq: 0, payload: { text: 'Again' } }, { type: 'task.transitioned' }]);
});

test("another person's thread stays closed", async () => {
  const url = await openGateway();
  const id = await (await TestClient.signIn(url)).startThread('Hello');
  const stranger = await TestClient.signIn(url, 1);
  const notFound = { status: 404, body: { detail: { code: 'THREAD_NOT_FOUND' } } };
  expect((await stranger.call('GET', '/api/tasks')).body.tasks).toEqual([]);
  expect(await stranger.call('GET', `/api/tasks/${id}/events`)).toMatchObject(notFound);
  expect(await stranger.call('POST', `/api/tasks/${id}/messages`, { prompt: 'Hello' })).toMatchObject(notFound);
  expect(await stranger.call('POST', '/api/tasks', { id, prompt: 'Hello' })).toMatchObject({ status: 409 });
  expect(await stranger.connect(`/ws/tasks/${id}`).closed).toBe(4003);
  expect(await stranger.connect(`/ws/tasks/${crypto.randomUUID()}`).closed).toBe(4004);
});

test('a scenario can be started from outside', async () => {
  const url = await openGateway();
  const client = await TestClient.signIn(url);
  const threadId = await client.startThread('Hello');
  const feed = client.connect(`/ws/tasks/${threadId}`);
  await feed.until(({ type }) => type === 'connected');
  expect(await send(`${url}/_agent`, 'POST', { threadId, scenario: 'nonsense' })).toMatchObject({ status: 400 });
  expect(await send(`${url}/_agent`, 'POST', { threadId, scenario: 'look' })).toMatchObject({ status: 204 });
  expect(await send(`${url}/_agent`, 'POST', { threadId, scenario: 'look' })).toMatchObject({ status: 409 });
  await feed.until(hasEnded);
  expect(feed.frames.filter(isDurable)).toMatchObject([
    { type: 'task.transitioned' },
    { type: 'agent.message' },
    { type: 'task.transitioned', payload: { to_status: 'completed' } },
  ]);
});

test('the agent can be asked again after a time in which nothing could be written', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-gateway-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const state = join(folder, 'state');
  const client = await TestClient.signIn(await openGateway({ data: state }));
  const threadId = await client.startThread('Hello');
  const ask = () => client.call('POST', '/_agent', { threadId, scenario: 'look' });

  const { size } = statSync(state);
  appendFileSync(state, ' '); // the gateway doesn't write to a file that others have changed
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
  await ask();
  await expect.poll(() => complaint).toHaveBeenCalled();
  truncateSync(state, size);
  expect(await ask()).toMatchObject({ status: 204 });
});
