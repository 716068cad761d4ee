/*
 * Checks nextTime with weekly and daily cron expressions in Oslo's time zone, including a change
 * to summer time.
 */
import { expect, test } from 'vitest';
import { nextTime } from './triggers';

// The second row starts exactly when something is due and expects the week after, so the result
// must be later than now.
test.each([
  ['0 6 * * 6', '2026-12-29T17:00:00Z', '2027-01-02T05:00:00.000Z'],
  ['0 6 * * 6', '2027-01-02T05:00:00Z', '2027-01-09T05:00:00.000Z'],
  ['0 6 * * 6', '2027-03-27T06:00:00Z', '2027-04-03T04:00:00.000Z'], // summer time has begun
  ['30 18 * * *', '2026-12-29T17:29:59Z', '2026-12-29T17:30:00.000Z'],
])('what is due at "%s" in Oslo comes after %s at %s', (expr, now, next) => {
  const time = nextTime({ kind: 'cron', expr, tz: 'Europe/Oslo' }, Date.parse(now), Date.parse(now));
  expect(new Date(time).toISOString()).toBe(next);
});
