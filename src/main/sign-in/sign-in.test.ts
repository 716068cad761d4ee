import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { beforeEach, expect, test, vi } from 'vitest';
import { createPkcePair, isAllowedPkceBaseUrl, SignIn, type SignInOptions } from './sign-in';

const GATEWAY = 'http://127.0.0.1:8080';

/** Prepares a sign-in. The browser answers it with the given link. */
function setUp({ link, ...options }: { link?: string } & Partial<SignInOptions> = {}) {
  const clock = createDrivenClock();
  const stored: string[] = [];
  const opened: URL[] = [];
  const fetch = vi.fn<typeof globalThis.fetch>(async () => Response.json({ token: 'token-1' }));
  const signIn: SignIn = new SignIn({
    clock,
    fetch,
    randomBytes: (size) => Buffer.alloc(size, 7),
    async openBrowser(url) {
      opened.push(new URL(url));
      if (link) signIn.handleCallback(link);
    },
    openSecrets: async () => ({ readDeviceId: () => 'device-1', writeAuthToken: (token) => void stored.push(token) }),
    hostname: 'desk',
    platform: 'linux',
    clientVersion: '1.0.0+abc',
    ...options,
  });
  return { signIn, clock, fetch, stored, opened };
}

/** Answers only when the request is given up. */
const silence: typeof fetch = (_url, request) =>
  new Promise((_, refuse) => {
    request?.signal?.addEventListener('abort', () => refuse(request.signal?.reason));
  });

/** Begins an answer, and ends it only when the request is given up. */
const halfAnswer: typeof fetch = async (_url, request) => {
  const start = (body: ReadableStreamDefaultController) =>
    request?.signal?.addEventListener('abort', () => body.error(request.signal?.reason));
  return new Response(new ReadableStream({ start }));
};

const answers = (status: number, body: string) => ({ fetch: async () => new Response(body, { status }) });

beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue());

test('the proof pair is that of the standard', () => {
  const bytes = Buffer.from('dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk', 'base64url');
  expect(createPkcePair(() => bytes)).toEqual({
    verifier: 'dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk',
    challenge: 'E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM',
  });
});

test('the code of the browser is exchanged for a token, which is stored and not answered', async () => {
  const { signIn, fetch, stored, opened } = setUp({ link: 'vorn-dev://callback?code=c%201#later' });
  expect(await signIn.login(`${GATEWAY}/`)).toEqual({ success: true });
  expect(stored).toEqual(['token-1']);

  const { verifier, challenge } = createPkcePair((size) => Buffer.alloc(size, 7));
  expect(opened.map(String)).toEqual([
    `${GATEWAY}/auth/start?device_id=device-1&challenge=${challenge}&callback=vorn-dev%3A%2F%2Fcallback`,
  ]);
  const [url, request] = fetch.mock.calls[0] ?? [];
  expect(url).toBe(`${GATEWAY}/auth/exchange`);
  expect(request?.headers).toEqual({ 'Content-Type': 'application/json', 'X-Vorn-Client-Version': '1.0.0+abc' });
  expect(JSON.parse(String(request?.body))).toEqual({
    code: 'c 1',
    verifier,
    device_id: 'device-1',
    hostname: 'desk',
    os: 'linux',
  });
});

const link = 'vorn-dev://callback?code=c';
const refusal = (code: string, message: string) => JSON.stringify({ detail: { code, message, retryable: false } });
const failing = (message: string) => () => {
  throw new Error(message);
};

test.each<[string, Parameters<typeof setUp>[0], { error: string; code?: string }]>([
  ['denied by the person', { link: 'vorn-dev://callback?error=access_denied' }, { error: 'Login was denied' }],
  [
    'refused by the gateway',
    { link: 'vorn-dev://callback?error=server_error' },
    { error: 'Login failed: server_error' },
  ],
  ['a link of any site', { link: 'vorn-dev://callback?error=Call+0800+123' }, { error: 'Login failed' }],
  ['no browser opens', { openBrowser: failing('No browser') }, { error: 'No browser' }],
  ['the gateway is away', { link, fetch: failing('refused') }, { error: "The gateway can't be reached. Try again." }],
  ['no token', { link, ...answers(200, '{"token":""}') }, { error: 'Token exchange failed' }],
  ['an answer in other words', { link, ...answers(200, 'null') }, { error: 'Token exchange failed' }],
  ['a bare status', { link, ...answers(502, '<html>') }, { error: 'HTTP 502' }],
  [
    'a locked account',
    { link, ...answers(403, refusal('ACCOUNT_DISABLED', 'This account is disabled.')) },
    { error: 'This account is disabled.', code: 'ACCOUNT_DISABLED' },
  ],
  [
    'a person who was not invited',
    { link, ...answers(403, refusal('NOT_INVITED', 'Ask for an invitation.')) },
    { error: 'Ask for an invitation.', code: 'NOT_INVITED' },
  ],
  [
    'a full disk',
    { link, openSecrets: async () => ({ readDeviceId: () => 'device-1', writeAuthToken: failing('No space') }) },
    { error: 'No space' },
  ],
])('a sign-in fails with a text for the user: %s', async (_name, options, result) => {
  const { signIn, stored } = setUp(options);
  expect(await signIn.login(GATEWAY)).toEqual({ success: false, ...result });
  expect(stored).toEqual([]);
  signIn.cancel();
});

test('one sign-in waits at a time, until the link, the user or the time ends it', async () => {
  const { signIn, clock, stored } = setUp();
  const first = signIn.login(GATEWAY);
  expect(await signIn.login(GATEWAY)).toEqual({ success: false, error: 'A login flow is already in progress' });
  signIn.handleCallback('vorn-dev://callback');
  signIn.handleCallback('vorn-dev://callback#code=c');
  signIn.cancel();
  expect(await first).toEqual({ success: false, error: 'Cancelled', cancelled: true });

  const second = signIn.login(GATEWAY);
  await clock.advanceAsync(119_999);
  expect(clock.pending).toBe(1);
  await clock.advanceAsync(1);
  expect(await second).toEqual({ success: false, error: 'Login timed out. Try again.' });
  signIn.handleCallback(link);

  const third = signIn.login(GATEWAY);
  await clock.advanceAsync(0);
  signIn.handleCallback(link);
  expect(await third).toEqual({ success: true });
  expect(stored).toEqual(['token-1']);
  expect(clock.pending).toBe(0);
});

test('the callback does not wait for an opener that stays with its browser', async () => {
  const { signIn, clock } = setUp({ openBrowser: () => new Promise(() => {}) });
  const login = signIn.login(GATEWAY);
  await clock.advanceAsync(0);
  signIn.handleCallback(link);
  expect(await login).toEqual({ success: true });
});

test('the user can cancel while the keyring is locked, and while the gateway does not answer', async () => {
  const cancelled = { success: false, error: 'Cancelled', cancelled: true };
  let unlock = (_: Awaited<ReturnType<SignInOptions['openSecrets']>>) => {};
  const locked = setUp({ openSecrets: () => new Promise((resolve) => (unlock = resolve)) });
  const first = locked.signIn.login(GATEWAY);
  locked.signIn.cancel();
  unlock({ readDeviceId: () => 'device-1', writeAuthToken: () => {} });
  expect(await first).toEqual(cancelled);
  expect(locked.opened).toEqual([]);

  const { signIn, clock, stored } = setUp({ link, fetch: silence });
  const second = signIn.login(GATEWAY);
  await clock.advanceAsync(0);
  signIn.cancel();
  expect(await second).toEqual(cancelled);
  expect(stored).toEqual([]);
});

test.each([silence, halfAnswer])('a gateway that falls silent does not hold the sign-in', async (fetch) => {
  const { signIn, clock } = setUp({ link, fetch });
  const result = signIn.login(GATEWAY);
  await clock.advanceAsync(15_000);
  expect(await result).toEqual({ success: false, error: "The gateway can't be reached. Try again." });
});

test.each([
  [GATEWAY, true],
  [`${GATEWAY}/`, true],
  [`${GATEWAY}/api`, false],
  [`${GATEWAY}/?next=x`, false],
  [`${GATEWAY}/#x`, false],
  ['http://127.0.0.1:8081', false],
  ['https://127.0.0.1:8080', false],
  ['http://127.0.0.1:8080.example.com', false],
  ['gateway', false],
])('%s as login server: %s', async (url, allowed) => {
  expect(isAllowedPkceBaseUrl(url)).toBe(allowed);
  const { signIn, opened } = setUp({ link });
  expect(await signIn.login(url)).toEqual(
    allowed ? { success: true } : { success: false, error: 'Invalid login server' },
  );
  expect(opened).toHaveLength(allowed ? 1 : 0);
});
