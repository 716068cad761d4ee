/*
 * Checks the retry loop and the two rules that decide whether and when a failed attempt is
 * repeated. `setUp` gives `withRetry` three attempts, a 5000 ms budget and the rule for idempotent
 * calls, unless a test passes other options. Its clock lists the waits, so that tests can compare
 * exact times; the table at the end asks the rules directly.
 */
import { expect, test, vi } from 'vitest';
import { abortError } from './abort';
import { type ErrorEnvelope, HttpError } from './http-error';
import { classifyHttpRetry, classifyUploadRetry, type RetryOptions, withRetry } from './retry';
import { createSkippingClock } from './skipping-clock';

const envelope = (retryable: boolean): ErrorEnvelope => ({ code: 'X', message: 'm', retryable });
const unavailable = new HttpError(503, null, null);
const networkFailure = new TypeError('fetch failed');
/**
 * With 0.5 as the random value, the waits come out as exactly 500, 1000 and 2000 ms.
 */
const noJitter = () => 0.5;

function setUp(options: Partial<RetryOptions> = {}) {
  const clock = createSkippingClock();
  const waitOnline = vi.fn(async () => true);
  const run = (call: (attempt: number) => Promise<unknown>) =>
    withRetry(call, {
      attempts: 3,
      budgetMs: 5000,
      classify: (error, attempt) => classifyHttpRetry(error, attempt, true, noJitter),
      waitOnline,
      clock,
      ...options,
    });
  return { clock, waitOnline, run };
}

test('attempts go on, with longer waits, until one succeeds', async () => {
  // The four waits add up to 5500 ms, more than the usual budget of 5000.
  const { clock, run } = setUp({ attempts: 5, budgetMs: 60_000 });
  const call = vi.fn(async (attempt: number) => {
    if (attempt < 5) throw unavailable;
    return 'done';
  });
  await expect(run(call)).resolves.toBe('done');
  expect(clock.waits).toEqual([500, 1000, 2000, 2000]);
});

test('the last attempt’s error is the call’s', async () => {
  const { run } = setUp();
  const errors = [1, 2, 3, 4].map((n) => new HttpError(500 + n, null, null));
  const call = vi.fn(async (attempt: number) => Promise.reject(errors[attempt - 1]));
  await expect(run(call)).rejects.toBe(errors[2]);
  expect(call).toHaveBeenCalledTimes(3);
});

// Two waits of 2400 ms make 4800 and fit the budget of 5000. A wait of 5000 would use it all, so
// the first error is final.
test.each([
  { name: 'retry at once', retryAfterMs: 0, calls: 3, waits: [] },
  { name: 'wait as long as the server says', retryAfterMs: 2400, calls: 3, waits: [2400, 2400] },
  { name: 'never start a wait that reaches the end of the budget', retryAfterMs: 5000, calls: 1, waits: [] },
])('$name', async ({ retryAfterMs, calls, waits }) => {
  const { clock, run } = setUp();
  const call = vi.fn(async () => Promise.reject(new HttpError(429, envelope(true), null, retryAfterMs)));
  await expect(run(call)).rejects.toMatchObject({ status: 429 });
  expect(call).toHaveBeenCalledTimes(calls);
  expect(clock.waits).toEqual(waits);
});

test('offline for longer than the budget, a call fails with its network error', async () => {
  const { clock, run } = setUp({
    // Uses up all the time it is given, then reports that the connection is still down.
    waitOnline: async (timeoutMs) => {
      clock.advance(timeoutMs);
      return false;
    },
  });
  const call = vi.fn(async () => Promise.reject(networkFailure));
  await expect(run(call)).rejects.toBe(networkFailure);
  expect(call).toHaveBeenCalledOnce();
});

test('an abort ends the wait between attempts', async () => {
  const controller = new AbortController();
  const cancel = vi.fn();
  const { clock, run } = setUp({ signal: controller.signal });
  clock.after = () => {
    // The wait has no other end, since the callback is never run. The microtask lets `after`
    // return `cancel` before the abort comes.
    queueMicrotask(() => controller.abort()); // while the wait goes on
    return cancel;
  };
  await expect(run(async () => Promise.reject(unavailable))).rejects.toMatchObject({ name: 'AbortError' });
  expect(cancel).toHaveBeenCalledOnce();
});

const later = { delayMs: 500 };
// Null means no further attempt. The final refusal shares its 503 with the server failure, but its
// envelope says not to retry, and that decides. Without a response, an idempotent call needs no
// delay once online, while an upload still waits 500 ms.
test.each([
  { name: 'a server failure', error: unavailable, get: later, post: null, upload: later },
  { name: 'a final refusal', error: new HttpError(503, envelope(false), null), get: null, post: null, upload: null },
  {
    name: 'no response',
    error: networkFailure,
    get: { delayMs: 0, requireOnline: true },
    post: null,
    upload: { delayMs: 500, requireOnline: true },
  },
  { name: 'an abort', error: abortError(), get: null, post: null, upload: null },
])('after $name', ({ error, get, post, upload }) => {
  expect(classifyHttpRetry(error, 1, true, noJitter)).toEqual(get);
  expect(classifyHttpRetry(error, 1, false, noJitter)).toEqual(post);
  expect(classifyUploadRetry(error, 1, noJitter)).toEqual(upload);
});
