/*
 * Checks both age formats at the edges where the unit changes. The `formatAgo` cases freeze the
 * clock, while `relativeTimeShort` gets its `now` as an argument.
 */
import { expect, test, vi } from 'vitest';
import { formatAgo, relativeTimeShort } from './format-ago';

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

/**
 * Five past midnight in local time, so `ago(0, 10)` is 23:55 on the day before. It reads "1d"
 * although only ten minutes have passed.
 */
const now = new Date(2026, 2, 31, 0, 5);
const ago = (days: number, minutes = 0) => new Date(2026, 2, 31 - days, 0, 5 - minutes).toISOString();

test.each([
  [ago(-1), 'now'],
  [ago(0, 0), 'now'],
  [ago(0, 4), '4m'],
  [ago(0, 10), '1d'],
  [ago(6), '6d'],
  [ago(13), '1w'],
  [ago(14), '2w'],
  ['', ''],
])('%s reads %j', (iso, text) => expect(relativeTimeShort(iso, now)).toBe(text));

test('hours count within one day', () => {
  expect(relativeTimeShort(new Date(2026, 2, 31, 9).toISOString(), new Date(2026, 2, 31, 14, 30))).toBe('5h');
});
