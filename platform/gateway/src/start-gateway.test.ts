/*
 * Tests a running gateway from outside, over HTTP and WebSockets: whom it answers, what it
 * refuses, and how faults posted to `/_faults` change its behaviour. A fault is set first, then
 * matching requests or sockets use it up, and a DELETE takes back what is left. The tests of
 * sockets rely on frames and close codes to see what the gateway did.
 */
import { request } from 'node:http';
import { expect, test } from 'vitest';
import { startGateway } from './start-gateway';
import { openGateway, send, TestClient } from './test-client';

const application = 'https://ui.vorn.invalid';

// The last two cases send no origin, so only the host can get them refused. The last one begins
// like a local address, which shows that comparing the beginning wouldn't be enough.
test.each([
  ['the application', 200, { origin: application }],
  ['a page of this machine', 200, { origin: 'http://localhost:5173' }],
  ['a page elsewhere', 403, { origin: 'https://example.com' }],
  ['a page whose host name leads here', 403, { host: 'example.com:8080' }],
  ['a page whose host name looks local', 403, { host: '127.0.0.1.example.com' }],
])('%s gets %i', async (_, status, headers) => {
  const url = await openGateway();
  // `fetch` doesn't allow setting the host header.
  const answer = new Promise((resolve, reject) => {
    const call = request(`${url}/_owner`, { headers }, ({ statusCode }) => resolve(statusCode));
    call.on('error', reject).end();
  });
  expect(await answer).toBe(status);
});

test('the application may send its headers and read those of a refusal', async () => {
  const url = await openGateway();
  const headers = { origin: application, 'access-control-request-headers': 'authorization,x-vorn-client-version' };
  const preflight = await send(`${url}/api/tasks`, 'OPTIONS', undefined, { headers });
  expect(preflight.headers.get('access-control-allow-headers')).toBe('authorization,x-vorn-client-version');
  const refusal = await send(`${url}/api/tasks`, 'GET', undefined, { headers });
  expect(refusal).toMatchObject({ status: 401, body: { detail: { code: 'UNAUTHORIZED' } } });
  // A refusal needs these headers as well, or the browser would keep its status and body from the
  // application.
  expect(refusal.headers.get('access-control-allow-origin')).toBe(application);
  expect(refusal.headers.get('access-control-expose-headers')).toContain('x-trace-id');
  expect(refusal.headers.get('x-trace-id')).toBeTruthy();
});

test('a fault meets the requests that match, as often as it was told to', async () => {
  const url = await openGateway();
  const client = await TestClient.signIn(url);
  // The pattern has no end, so it also matches `/api/tasks?limit=5`. That request is the second of
  // the two uses, and the third request gets through. The call for the session doesn't match and
  // uses none.
  const fault = { match: '^GET /api/tasks', times: 2, status: 429, code: 'RATE_LIMITED', retryAfter: 3 };
  await send(`${url}/_faults`, 'POST', fault);

  expect(await client.call('GET', '/api/session')).toMatchObject({ status: 200 });
  const refusal = await client.call('GET', '/api/tasks');
  expect(refusal).toMatchObject({ status: 429, body: { detail: { code: 'RATE_LIMITED', retryable: true } } });
  expect(refusal.headers.get('retry-after')).toBe('3');
  expect(await client.call('GET', '/api/tasks?limit=5')).toMatchObject({ status: 429 });
  expect(await client.call('GET', '/api/tasks')).toMatchObject({ status: 200 });

  await send(`${url}/_faults`, 'POST', { ...fault, code: undefined, status: 502 });
  expect(await client.call('GET', '/api/tasks')).toMatchObject({ status: 502, body: expect.any(String) });
  // One of the two uses is still left here, so the next request only succeeds because the fault is
  // removed.
  await send(`${url}/_faults`, 'DELETE');
  expect(await client.call('GET', '/api/tasks')).toMatchObject({ status: 200 });
  expect(await send(`${url}/_faults`, 'POST', { ...fault, status: 42 })).toMatchObject({ status: 400 });
});

test('a fault may carry out a request whose answer it loses', async () => {
  const url = await openGateway();
  const client = await TestClient.signIn(url);
  await send(`${url}/_faults`, 'POST', { match: '^POST /api/tasks', loseAnswer: true });
  // The client chooses the id, so it can ask for the task although the answer with it never
  // arrived.
  const id = crypto.randomUUID();
  await expect(client.call('POST', '/api/tasks', { id, prompt: 'look' })).rejects.toThrow();
  expect(await client.call('GET', `/api/tasks/${id}`)).toMatchObject({ status: 200 });
});

test.each([
  [
    'POST',
    '/api/projects',
    { name: 'Harbour', devices: [], colour: 'red' },
    '"colour" is not known. (POST /api/projects)',
  ],
  ['POST', '/api/projects', { name: 'Harbour', devices: [{ workdir: '~', colour: 'red' }] }, '"colour" is not known.'],
  ['PATCH', '/api/projects/42', {}, 'This changes nothing.'],
  ['GET', '/api/projects?page=2', undefined, '"page" is not known.'],
])('%s %s with %o is refused before anything is done', async (method, path, sent, reason) => {
  const client = await TestClient.signIn(await openGateway());
  expect(await client.call(method, path, sent)).toMatchObject({
    status: 400,
    body: { detail: { code: 'INVALID_REQUEST', message: expect.stringContaining(reason) } },
  });
  // A project that was created in spite of the refusal would show up in this list.
  expect((await client.call('GET', '/api/projects')).body.projects).toEqual([]);
});

test('a request that is too large is refused', async () => {
  const url = await openGateway();
  const answer = new Promise((resolve, reject) => {
    const call = request(`${url}/auth/exchange`, { method: 'POST' }, ({ statusCode }) => resolve(statusCode));
    call.on('error', reject).end(Buffer.alloc(130 * 1024 * 1024)); // `fetch` takes seconds for this
  });
  expect(await answer).toBe(413);
});

test('ends at once, whoever is still kept waiting', async () => {
  // Started directly, because the test has to end the gateway itself. Port 0 lets the system pick
  // a free one.
  const { url, close } = await startGateway({ port: 0, data: 'memory' });
  const client = await TestClient.signIn(url);
  await send(`${url}/_faults`, 'POST', { match: '/ws', delayMs: 1000 });
  const { closed } = client.connect('/ws/notifications');
  // Gives the handshake time to reach its delay of 1000 ms, so that closing meets it while it
  // waits, before there is a socket.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await close();
  expect(await closed).toBe(1006);
});

test('a fault reaches sockets that are open already', async () => {
  const url = await openGateway();
  const client = await TestClient.signIn(url);
  const id = await client.startThread('Hello');
  const socket = client.connect('/ws/notifications');
  const { channel_seq } = await socket.until(({ type }) => type === 'connected');
  const rename = (title: string) => client.call('PATCH', `/api/tasks/${id}`, { title });

  await send(`${url}/_faults`, 'POST', { match: '/ws/notifications', dropFrames: 1 });
  await rename('lost');
  await rename('heard');
  const update = await socket.until(({ type }) => type === 'task.updated');
  // The lost frame has used up a number too: "lost" took the first after the connection and
  // "heard" the second. A client can tell from the gap that it missed something.
  expect(update).toMatchObject({ task: { title: 'heard' }, channel_seq: channel_seq + 2 });

  await send(`${url}/_faults`, 'POST', { match: '/ws/notifications', silent: true });
  // A silent socket discards its frames instead of holding them back, so this title doesn't arrive
  // later, when the fault is gone.
  await rename('never told');
  await send(`${url}/_faults`, 'DELETE');
  await rename('told');
  const updates = socket.frames.filter(({ type }) => type === 'task.updated');
  expect(updates.map(({ task }) => task.title)).toEqual(['heard', 'told']);

  // The open socket takes the first of the two uses and the next connection the second, so the
  // third connection stays open.
  await send(`${url}/_faults`, 'POST', { match: '/ws/notifications', closeCode: 4426, times: 2 });
  expect(await socket.closed).toBe(4426);
  expect(await client.connect('/ws/notifications').closed).toBe(4426);
  await client.connect('/ws/notifications').until(({ type }) => type === 'connected');
});

test('a client that answers no pings is gone', async () => {
  // With a ping every 10 ms, two go unanswered and the third turn closes the socket, after about
  // 30 ms.
  const url = await openGateway({ pingIntervalMs: 10 });
  const client = await TestClient.signIn(url);
  const deaf = client.connect('/ws/notifications');
  const alive = client.connect('/ws/notifications');
  alive.answerPings();
  expect(await deaf.closed).toBe(4009);
  // Another 100 ms are about ten more turns, so the second socket would have been closed as well
  // if its pongs didn't reset the count.
  expect(await Promise.race([alive.closed, new Promise((resolve) => setTimeout(resolve, 100, 'open'))])).toBe('open');
});
