/*
 * Checks how a failed reply becomes an `HttpError` and what the client then reads from it: the
 * text to show, the code, and whether a retry may help. Replies are made up from a status, a body
 * and a header lookup, so no request is sent. Building the error can also raise a lock-out signal,
 * which is checked through handlers registered here.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  ErrorCode,
  errorCodeCopy,
  errorMessage,
  HttpError,
  isErrorCode,
  isTransientHttpError,
  parseRetryAfter,
  restErrorFromText,
} from './http-error';
import { onAccountDisabled, onClientRetired } from './lockout-signals';

const noHeaders = () => null;
const envelope = (detail: object) => JSON.stringify({ detail });

afterEach(() => {
  onClientRetired(() => {});
  onAccountDisabled(() => {});
});

test('a failed reply becomes an error with what the gateway said', () => {
  // The keys are in lower case because `restError` asks for the headers that way and a `Map`
  // distinguishes case.
  const headers = new Map([
    ['x-trace-id', 'trace-1'],
    ['retry-after', '2'],
  ]);
  const body = envelope({ code: 'RATE_LIMITED', message: 'Slow down', retryable: true, details: { limit: 3 } });
  const error = restErrorFromText(429, body, (name) => headers.get(name) ?? null);
  expect(error).toBeInstanceOf(HttpError);
  expect(error).toMatchObject({
    message: 'Slow down',
    status: 429,
    code: 'RATE_LIMITED',
    retryable: true,
    details: { limit: 3 },
    traceId: 'trace-1',
    retryAfterMs: 2000,
  });
  expect(isErrorCode(error, ErrorCode.RateLimited)).toBe(true);
  expect(errorMessage(error, 'Failed')).toBe('Slow down');
});

// One member of the wrong type fails the whole envelope: with `retryable` as text, the code 'X'
// and the message 'm' are lost as well. `errorMessage` then returns the fallback, because the code
// is null.
test.each([
  ['no JSON', '<html>'],
  ['an empty body', ''],
  ['a list for detail', '{"detail":[]}'],
  ['retryable as text', envelope({ code: 'X', message: 'm', retryable: 'true' })],
])('a reply with %s has no envelope', (_, body) => {
  const error = restErrorFromText(502, body, noHeaders);
  expect(error).toMatchObject({ message: 'HTTP 502', code: null, retryable: false, details: null });
  expect(errorMessage(error, 'Failed')).toBe('Failed');
});

// `details` has its own `catch`, so the list becomes undefined there and null in the error, while
// the code survives.
test('details that are no object are dropped alone', () => {
  const error = restErrorFromText(
    400,
    envelope({ code: 'X', message: 'm', retryable: false, details: [1] }),
    noHeaders,
  );
  expect(error).toMatchObject({ code: 'X', details: null });
});

// Where there is an envelope, its `retryable` decides and the status doesn't: 503 with false is
// not transient, 429 with true is.
test.each([
  { status: 500, body: '', transient: true },
  { status: 429, body: '', transient: false },
  { status: 503, body: envelope({ code: 'X', message: 'm', retryable: false }), transient: false },
  { status: 429, body: envelope({ code: 'X', message: 'm', retryable: true }), transient: true },
])('a $status with the body "$body" is transient: $transient', ({ status, body, transient }) => {
  expect(isTransientHttpError(restErrorFromText(status, body, noHeaders))).toBe(transient);
});

test('a lock-out raises its signal whatever the status', () => {
  const retired = vi.fn();
  const disabled = vi.fn();
  onClientRetired(retired);
  onAccountDisabled(disabled);
  // The 7 is no text, so the signal carries null for it, while the minimum still arrives.
  const details = { min_version: '2.0.0', current_version: 7 };
  restErrorFromText(403, envelope({ code: 'CLIENT_RETIRED', message: 'm', retryable: false, details }), noHeaders);
  expect(retired).toHaveBeenCalledExactlyOnceWith({ minVersion: '2.0.0', currentVersion: null });
  expect(disabled).not.toHaveBeenCalled();
  restErrorFromText(410, envelope({ code: 'ACCOUNT_DISABLED', message: 'm', retryable: false }), noHeaders);
  expect(disabled).toHaveBeenCalledOnce();
});

// `Number.parseInt` stops at the first character that is no digit, so "1.5" gives 1 second. A date
// gives NaN, which fails `>= 0` and ends as null.
test.each([
  ['120', 120_000],
  ['1.5', 1000],
  ['0', 0],
  ['-1', null],
  ['', null],
  ['Wed, 21 Oct 2026 07:28:00 GMT', null],
  [null, null],
])('the retry-after header %j means %j ms', (header, ms) => {
  expect(parseRetryAfter(header)).toBe(ms);
});

test('only some codes have words of their own', () => {
  expect(errorCodeCopy('THREAD_NOT_FOUND')).toBe('This thread no longer exists.');
  // The texts are in a `Map`, so a name that plain objects inherit finds nothing.
  expect(errorCodeCopy('constructor')).toBeNull();
  expect(errorCodeCopy(null)).toBeNull();
});
