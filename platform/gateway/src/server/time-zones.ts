import { isText } from './fields';

const DAY_MS = 24 * 3_600_000;

/** The first moment of the day, as the clocks of the time zone have it. */
export const startOfDay = (time: number, zone: string) =>
  instantOf(Math.floor(clockAt(time, zone) / DAY_MS) * DAY_MS, zone);

/** A day of daylight saving time has 23 or 25 hours. */
export const startOfNextDay = (dayStart: number, zone: string) => startOfDay(dayStart + 1.25 * DAY_MS, zone);

export function startOfMonth(time: number, zone: string, monthsLater = 0): number {
  const date = new Date(clockAt(time, zone));
  return instantOf(Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + monthsLater, 1), zone);
}

export function isTimeZone(value: unknown): value is string {
  try {
    new Intl.DateTimeFormat('en', { timeZone: value as string });
    return isText(value);
  } catch {
    return false;
  }
}

/** What the clocks show, as the time at which they would show it in UTC. */
function clockAt(time: number, zone: string): number {
  // Swedish dates are those of ISO 8601.
  return Date.parse(`${new Date(time).toLocaleString('sv', { timeZone: zone }).replace(' ', 'T')}Z`);
}

/** The first moment at which the clocks show this time, or a later one where they skip it. */
function instantOf(clock: number, zone: string): number {
  const near = (time: number) => clock + time - clockAt(time, zone);
  // Should they change on that day, the day before has the old offset, and the one after has the new.
  const moments = [near(clock - DAY_MS), near(clock + DAY_MS)];
  const first = Math.min(...moments);
  return clockAt(first, zone) >= clock ? first : Math.max(...moments);
}
