/*
 * Runs `RestClient` with the real fetch platform over a mocked `fetch`, and checks what is sent,
 * how often, and how a call ends. Tests queue entries in `replies`, which the mock takes in order;
 * an `Error` entry acts as a network failure, and an exhausted queue answers with a 200. The
 * platform keeps reading `config`, so a test can change the gateway or the token after the client
 * was made. The refresh handler and the pending creates live outside the client and must be reset
 * after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isAbortError } from './abort';
import { onAuthRefresh } from './auth-refresh';
import { createDrivenClock } from './driven-clock';
import { beginPendingCreate, resetPendingCreates } from './pending-creates';
import {
  createFetchPlatform,
  type HttpCallRecord,
  type RestCallOptions,
  RestClient,
  type RestConfig,
} from './rest-client';
import { createSkippingClock } from './skipping-clock';

const refusal = (status: number, code: string) =>
  Response.json({ detail: { code, message: code, retryable: false } }, { status });

let replies: (Response | Error)[];
let log: HttpCallRecord[];
let config: RestConfig;
let client: RestClient;
const send = vi.fn<typeof fetch>();

beforeEach(() => {
  replies = [];
  log = [];
  send.mockReset().mockImplementation(async () => {
    const reply = replies.shift() ?? Response.json({ ok: true });
    if (reply instanceof Error) throw reply;
    return reply;
  });
  config = {
    baseURL: () => 'https://one.example',
    authToken: () => 'token-1',
    clientVersion: '1.2.3+abc',
    extraHeaders: { 'X-Vorn-Desktop-Scheme': 'vorn' },
    onCall: (record) => log.push(record),
    waitForOnline: async () => true,
    fetchImpl: send,
    clock: createSkippingClock(),
  };
  // The platform copies `clock` and `waitForOnline` here, so retries keep the skipping clock even
  // when a test replaces `config.clock` later. The reply deadline and the call log read
  // `config.clock` at each attempt and do see the new one.
  client = new RestClient(createFetchPlatform(config));
});

afterEach(() => {
  onAuthRefresh(async () => {});
  resetPendingCreates();
});

const sentTo = () => send.mock.calls.map(([url]) => url);

test('a call carries the version, the scheme, the token and its body', async () => {
  replies = [Response.json({ id: 7 }, { headers: { 'x-trace-id': 't' } })];
  await expect(client.json('POST', '/api/tasks?x=1', { prompt: 'Hi' })).resolves.toEqual({ id: 7 });
  expect(send).toHaveBeenCalledExactlyOnceWith(
    'https://one.example/api/tasks?x=1',
    expect.objectContaining({
      method: 'POST',
      body: '{"prompt":"Hi"}',
      cache: 'default', // with "no-store", a browser asks before each request whether it is allowed
      headers: {
        'X-Vorn-Client-Version': '1.2.3+abc',
        'X-Vorn-Desktop-Scheme': 'vorn',
        Authorization: 'Bearer token-1',
        'Content-Type': 'application/json',
      },
    }),
  );
  expect(log).toEqual([
    { method: 'POST', url: sentTo()[0], status: 200, traceId: 't', durationMs: expect.any(Number), attempt: 1 },
  ]);
});

test('signed out and without a body, a call sends neither a token nor a type; an empty reply reads as {}', async () => {
  config.authToken = () => null;
  replies = [new Response(null, { status: 204 })];
  await expect(client.json('GET', '/api/models')).resolves.toEqual({});
  expect(send.mock.calls[0]?.[1]?.headers).toEqual({
    'X-Vorn-Client-Version': '1.2.3+abc',
    'X-Vorn-Desktop-Scheme': 'vorn',
  });
});

test.each([
  { method: 'GET', retry: undefined, sends: 3 },
  { method: 'PATCH', retry: undefined, sends: 1 },
  { method: 'PATCH', retry: { idempotent: true }, sends: 3 },
  { method: 'GET', retry: { attempts: 5, budgetMs: 60_000 }, sends: 5 },
] as const)('$method with retry $retry is sent $sends times before it fails', async ({ method, retry, sends }) => {
  // More failures than any case uses up: once the queue is empty the mock answers 200, and a call
  // sent too often would then succeed.
  replies = Array.from({ length: 9 }, () => new Response('', { status: 503 }));
  await expect(client.json(method, '/api/x', null, { retry })).rejects.toMatchObject({ status: 503 });
  expect(send).toHaveBeenCalledTimes(sends);
});

test('all attempts of a call go to one gateway, each with the token of its time', async () => {
  // The first attempt changes the gateway and the token while it fails. The address was fixed when
  // the call was prepared, so attempt 2 still goes to the first gateway, but the headers are built
  // anew for each attempt and carry the new token.
  send.mockImplementationOnce(async () => {
    config.baseURL = () => 'https://two.example';
    config.authToken = async () => 'token-2';
    throw new TypeError('fetch failed');
  });
  await client.json('GET', '/api/x');
  await client.json('GET', '/api/y');
  expect(sentTo()).toEqual(['https://one.example/api/x', 'https://one.example/api/x', 'https://two.example/api/y']);
  expect(send.mock.calls[1]?.[1]?.headers).toMatchObject({ Authorization: 'Bearer token-2' });
  expect(log.map(({ status, attempt }) => [status, attempt])).toEqual([
    [null, 1],
    [200, 2],
    [200, 1],
  ]);
});

test('calls refused together share one refresh of the credential and are sent once more', async () => {
  const refresh = vi.fn(async () => {});
  onAuthRefresh(refresh);
  // The first three sends are refused. After the shared refresh each call goes out again and gets
  // the default 200: 3 + 3 = 6 sends.
  replies = [refusal(401, 'UNAUTHORIZED'), refusal(401, 'UNAUTHORIZED'), refusal(401, 'UNAUTHORIZED')];
  await expect(Promise.all(['/a', '/b', '/c'].map((path) => client.json('GET', path)))).resolves.toHaveLength(3);
  expect(refresh).toHaveBeenCalledOnce();
  expect(send).toHaveBeenCalledTimes(6);

  // Both sends of one call are refused. The second runs outside the `try`, so its error reaches
  // the caller without another refresh.
  replies = [refusal(401, 'UNAUTHORIZED'), refusal(401, 'UNAUTHORIZED')];
  await expect(client.json('GET', '/d')).rejects.toMatchObject({ code: 'UNAUTHORIZED' });
  expect(refresh).toHaveBeenCalledTimes(2); // a finished refresh is not reused, and a call gets only one
});

test('a failing refresh fails the call, and nothing is sent again', async () => {
  onAuthRefresh(async () => Promise.reject(new Error('keyring locked')));
  replies = [refusal(401, 'UNAUTHORIZED')];
  await expect(client.json('GET', '/a')).rejects.toThrow('keyring locked');
  expect(send).toHaveBeenCalledOnce();
});

// The second refusal has an empty body and so no error code; the status 401 alone does not lead to
// a refresh.
test.each([
  { name: 'that checks the credential itself', reply: refusal(401, 'UNAUTHORIZED'), skipAuthRefresh: true },
  { name: 'refused by something else than the gateway', reply: new Response('', { status: 401 }) },
])('a call $name starts no refresh', async ({ reply, skipAuthRefresh }) => {
  const refresh = vi.fn(async () => {});
  onAuthRefresh(refresh);
  replies = [reply];
  await expect(client.json('GET', '/api/session', null, { skipAuthRefresh })).rejects.toMatchObject({ status: 401 });
  expect(refresh).not.toHaveBeenCalled();
});

test('a call that gets no reply fails after half a minute, unless the gateway may take long or the message is large', async () => {
  const clock = createDrivenClock();
  config.clock = clock;
  // Never replies, and rejects only on abort, with the signal's reason. The call that may take
  // long gets no signal here and stays open for good, so awaiting it would hang the test.
  send.mockImplementation(
    (_, init) => new Promise((_, reject) => init?.signal?.addEventListener('abort', () => reject(init.signal?.reason))),
  );
  const ended: string[] = [];
  const call = (name: string, body: unknown, options?: RestCallOptions) =>
    client.json('POST', '/api/x', body, options).catch((error) => {
      if (!isAbortError(error)) ended.push(name);
    });
  void call('short', 'Hi');
  void call('large', 'Hi'.repeat(10_000));
  void call('on a device', 'Hi', { mayTakeLong: true });
  // The limit is 30,000 ms plus one for each character of JSON: 30,004 for "Hi" with its quotes,
  // 50,002 for the large body of 20,000 characters and two quotes.
  await clock.advanceAsync(29_000);
  expect(ended).toEqual([]);
  await clock.advanceAsync(2000);
  expect(ended).toEqual(['short']);
  await clock.advanceAsync(3_600_000);
  expect(ended).toEqual(['short', 'large']);
});

test('a reply that has begun may take as long as it needs', async () => {
  const clock = createDrivenClock();
  config.clock = clock;
  let end = () => {};
  send.mockImplementation(async (_, init) => {
    const body = new ReadableStream({
      start(controller) {
        // An abort would break the body off. The deadline is cancelled once `fetch` has resolved,
        // so the 60 s that pass before `end` do not fail the call.
        init?.signal?.addEventListener('abort', () => controller.error(init.signal?.reason));
        end = () => {
          controller.enqueue(new TextEncoder().encode('[1]'));
          controller.close();
        };
      },
    });
    return new Response(body);
  });
  const reply = client.json('GET', '/api/x');
  await clock.advanceAsync(60_000);
  end();
  await expect(reply).resolves.toEqual([1]);
});

test('calls about a thread wait until the request that creates it has settled', async () => {
  const release = beginPendingCreate('thread-1');
  const held = client.json('POST', '/api/tasks/thread-1/messages', {});
  // Goes out first, though it was called second: the hold concerns thread-1 alone.
  await client.json('GET', '/api/tasks/thread-2');
  expect(sentTo()).toEqual(['https://one.example/api/tasks/thread-2']);
  release();
  await held;
  expect(sentTo()).toHaveLength(2);
});

test('a late release leaves a newer wait for the same thread alone', async () => {
  const releaseOld = beginPendingCreate('thread-1');
  const heldByOld = client.json('GET', '/api/tasks/thread-1');
  resetPendingCreates();
  await heldByOld;
  const releaseNew = beginPendingCreate('thread-1');
  // The reset has already ended the old hold. Its release must not end the new one, though both
  // are for the same id.
  releaseOld();
  const heldByNew = client.json('GET', '/api/tasks/thread-1');
  // A short real wait gives a call that was let go by mistake time to reach `send`. The one send
  // so far is that of `heldByOld`.
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(send).toHaveBeenCalledOnce();
  releaseNew();
  await heldByNew;
});
