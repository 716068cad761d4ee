import { expect, test, vi } from 'vitest';
import { formatAgo } from './format-ago';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

test.each([
  [-DAY, 'just now'],
  [MINUTE - 1, 'just now'],
  [MINUTE, '1m ago'],
  [60 * MINUTE - 1, '59m ago'],
  [DAY - 1, '23h ago'],
  [30 * DAY - 1, '29d ago'],
  [30 * DAY, '1mo ago'],
  [359 * DAY, '11mo ago'],
  [360 * DAY, '1y ago'],
])('%i ms ago is "%s"', (age, text) => {
  vi.useFakeTimers({ now: Date.parse('2026-05-04T12:00:00Z') });
  expect(formatAgo(new Date(Date.now() - age).toISOString())).toBe(text);
  vi.useRealTimers();
});
