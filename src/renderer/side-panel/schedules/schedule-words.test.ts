import { afterEach, expect, test, vi } from 'vitest';
import { sampleAutomation } from '../rows/sample-work';
import { cronWords } from './cron-words';
import { deadlineLabel, fullDateTime, repeatsValue, runsValue } from './schedule-words';

afterEach(() => void vi.unstubAllEnvs());

test.each([
  // The evening before clocks go forward
  ['Europe/Oslo', '2026-03-28T21:30Z', '2026-03-28T22:59Z', 'Today 11:59 PM'],
  ['Europe/Oslo', '2026-03-28T21:30Z', '2026-03-28T23:00Z', 'Tomorrow 12:00 AM'],
  ['Europe/Oslo', '2026-03-28T21:30Z', '2026-03-29T21:59Z', 'Tomorrow 11:59 PM'],
  ['Europe/Oslo', '2026-03-28T21:30Z', '2026-03-29T22:00Z', 'Mon 12:00 AM'],
  ['Europe/Oslo', '2026-03-28T21:30Z', '2026-04-03T21:59Z', 'Fri 11:59 PM'],
  ['Europe/Oslo', '2026-03-28T21:30Z', '2026-04-03T22:00Z', 'Apr 4, 12:00 AM'],
  // The same two moments elsewhere
  ['America/Los_Angeles', '2026-05-21T06:30Z', '2026-05-21T07:30Z', 'Tomorrow 12:30 AM'],
  ['Asia/Tokyo', '2026-05-21T06:30Z', '2026-05-21T07:30Z', 'Today 4:30 PM'],
  // The turn of the year
  ['UTC', '2026-12-30T12:00Z', '2027-01-01T09:00Z', 'Fri 9:00 AM'],
  ['UTC', '2026-12-20T12:00Z', '2027-01-02T09:00Z', 'Jan 2, 2027'],
  ['UTC', '2026-05-21T12:00Z', '2026-05-20T09:00Z', 'Today 9:00 AM'],
  ['UTC', '2026-05-21T12:00Z', 'soon', ''],
  ['UTC', '2026-05-21T12:00Z', null, ''],
])('in %s at %s, %s reads "%s"', (zone, now, due, words) => {
  vi.stubEnv('TZ', zone);
  expect(deadlineLabel(due, new Date(now))).toBe(words);
});

test.each([
  ['2026-05-21T04:00:05Z', 'May 21, 2026, 4:00:05 AM'],
  ['soon', ''],
  [null, ''],
])('to the second, %s reads "%s"', (time, words) => expect(fullDateTime(time)).toBe(words));

test.each([
  [0, 0, '0 runs'],
  [1, 0, '1 run'],
  [1, 1, '1 run · last failed to run'],
  [3, 2, '3 runs · last 2 failed to run'],
])('%i runs of which %i failed last read "%s"', (runsTotal, consecutiveFailures, words) =>
  expect(runsValue(sampleAutomation('', { runsTotal, consecutiveFailures }))).toBe(words),
);

const cron = (expr: string, tz = 'Europe/Oslo') => ({ kind: 'cron', expr, tz }) as const;

test.each([
  [{ kind: 'interval', every_seconds: 5400 } as const, 'Every 1 hour, 30 minutes'],
  [cron('0 6 * * 6'), 'At 06:00 AM, only on Saturday'],
  [cron('0 6 * * 6', 'UTC'), 'At 06:00 AM, only on Saturday (UTC)'],
  [cron('at high tide', 'UTC'), 'at high tide (UTC)'],
  [cron(''), ''],
])('%o reads "%s"', (recurrence, words) => {
  vi.stubEnv('TZ', 'Europe/Oslo');
  expect(repeatsValue(recurrence, cronWords)).toBe(words);
});
