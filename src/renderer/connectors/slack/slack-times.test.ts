/*
 * Checks the texts made from Slack's times against a clock frozen on March 1st, 2026, at 12:30, so
 * that "Today" and "Yesterday" have a fixed meaning. The inputs are built from local dates, as the
 * texts are written in the machine's zone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { localTimeIn, slackDayLabel, slackMessageTime, slackSearchTime } from './slack-times';

/** Returns Slack's form of a time in the machine's zone. */
const ts = (...date: [year: number, month: number, day: number, hours?: number, minutes?: number]) => {
  // Months count from 1 here and from 0 in Date. The fraction is appended as text, which works
  // because whole minutes divide into whole seconds.
  const [year, month, day, hours = 0, minutes = 0] = date;
  return `${new Date(year, month - 1, day, hours, minutes).getTime() / 1000}.000200`;
};

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 1, 12, 30) }));
afterEach(() => void vi.useRealTimers());

// February 2026 has 28 days, so the 28th is yesterday. "9e99" is a finite number, but beyond what
// a Date can hold.
test.each([
  [ts(2026, 3, 1, 9, 5), '09:05', 'Today', 'Today at 09:05'],
  [ts(2026, 2, 28, 23, 59), '23:59', 'Yesterday', 'Yesterday at 23:59'],
  [ts(2026, 2, 3), '00:00', 'Tuesday, February 3rd', 'Feb 3rd at 00:00'],
  [ts(2026, 3, 22, 14), '14:00', 'Sunday, March 22nd', 'Mar 22nd at 14:00'],
  [ts(2025, 12, 11, 9, 30), '09:30', 'Thursday, December 11th', 'Dec 11th, 2025 at 09:30'],
  ['abc', '', '', ''],
  ['Infinity', '', '', ''],
  ['9e99', '', '', ''],
])('the time %s', (time, clock, day, found) => {
  expect([slackMessageTime(time), slackDayLabel(time), slackSearchTime(time)]).toEqual([clock, day, found]);
});

test('yesterday may lie in another year', () => {
  vi.setSystemTime(new Date(2026, 0, 1, 8));
  expect(slackSearchTime(ts(2025, 12, 31, 8))).toBe('Yesterday at 08:00');
  expect(slackSearchTime(ts(2025, 12, 30, 8))).toBe('Dec 30th, 2025 at 08:00');
});

// 12:07 in UTC plus 5:30 hours is 17:37.
test('other zones have another time', () => {
  vi.setSystemTime('2026-03-01T12:07:00Z');
  expect([localTimeIn('Asia/Kolkata'), localTimeIn('UTC'), localTimeIn('Mars/Olympus'), localTimeIn(null)]).toEqual([
    '5:37 PM',
    '12:07 PM',
    null,
    null,
  ]);
});
