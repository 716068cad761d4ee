import { expect, test } from 'vitest';
import { formatTimeUntil } from './time-until';

const HOUR = 3600;
const DAY = 24 * HOUR;

test.each([
  [-5, '0:00'],
  [4.2, '0:05'],
  [3599, '59:59'],
  [HOUR, '1h'],
  [HOUR + 60, '1h 1m'],
  [DAY - 1, '23h 59m'],
  [DAY, '1d'],
  [DAY + HOUR, '1d 1h'],
  [7 * DAY - 1, '6d 23h'],
])('%i seconds before the deadline the countdown reads %s', (seconds, text) => {
  expect(formatTimeUntil(seconds * 1000, 0)).toBe(text);
});

test('from a week on it is a date, with the year unless that is this one', () => {
  const now = new Date(2025, 10, 3).getTime();
  expect(formatTimeUntil(new Date(2025, 11, 24).getTime(), now)).toMatch(/24/);
  expect(formatTimeUntil(new Date(2025, 11, 24).getTime(), now)).not.toMatch(/2025/);
  expect(formatTimeUntil(new Date(2026, 0, 2).getTime(), now)).toMatch(/2026/);
});
