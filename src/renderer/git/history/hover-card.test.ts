import { expect, test, vi } from 'vitest';
import { agoLong } from './hover-card';

const [MINUTE, HOUR, DAY] = [60, 3600, 86_400];

test.each([
  [-5, 'just now'],
  [59, 'just now'],
  [MINUTE, '1 minute ago'],
  [HOUR - 1, '59 minutes ago'],
  [HOUR, '1 hour ago'],
  [45 * DAY, '1 month ago'],
  [359 * DAY, '11 months ago'],
  [365 * DAY, '1 year ago'],
  [7300 * DAY, '20 years ago'],
])('%i seconds ago is "%s"', (seconds, words) => {
  vi.useFakeTimers({ now: Date.parse('2026-05-21T12:00:00Z') });
  expect(agoLong(new Date(Date.now() - seconds * 1000).toISOString())).toBe(words);
  vi.useRealTimers();
});
