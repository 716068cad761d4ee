/*
 * Checks the text and the error list made from the logged calls. The log belongs to the module and
 * is not emptied between the tests, so the first one, which compares the whole text, has to run
 * before the second.
 */
import { expect, test, vi } from 'vitest';
import { httpLogSnapshot, logCall, recentHttpErrors } from './http-call-log';

const call = { method: 'GET', url: 'https://x.test/api/things?q=secret', durationMs: 12.4, traceId: null, attempt: 1 };

test('tells of every attempt in one line, without what the user asked for', () => {
  vi.useFakeTimers({ now: Date.parse('2026-01-02T03:04:05Z') });
  logCall({ ...call, status: 503, traceId: 't1' });
  logCall({ ...call, status: null, error: new TypeError('Failed to "fetch"'), attempt: 2 });
  logCall({ ...call, url: '/no/address', status: 200, attempt: 3 });
  expect(httpLogSnapshot().split('\n')).toEqual([
    '2026-01-02T03:04:05.000Z GET https://x.test/api/things 503 (12ms) trace=t1',
    String.raw`2026-01-02T03:04:05.000Z GET https://x.test/api/things NETWORK_ERROR (12ms) attempt=2 err="Failed to \"fetch\""`,
    '2026-01-02T03:04:05.000Z GET /no/address 200 (12ms) attempt=3',
  ]);
  // Only the 503 is listed: the failed attempt has no numeric status, and 200 is below 400.
  expect(recentHttpErrors()).toEqual([
    {
      method: 'GET',
      url: 'https://x.test/api/things',
      status: 503,
      duration_ms: 12,
      trace_id: 't1',
      at: '2026-01-02T03:04:05.000Z',
    },
  ]);
  vi.useRealTimers();
});

// With the three calls from above, 1004 are logged, so those three and number 1 drop out. The
// space after `/2` keeps `/20` from matching.
test('keeps the latest thousand calls', () => {
  for (let number = 1; number <= 1001; number += 1) logCall({ ...call, url: `https://x.test/${number}`, status: 404 });
  const lines = httpLogSnapshot().split('\n');
  expect(lines).toHaveLength(1000);
  expect(lines[0]).toContain('https://x.test/2 ');
  expect(recentHttpErrors(2).map(({ url }) => url)).toEqual(['https://x.test/1000', 'https://x.test/1001']);
});
