import { isText } from './fields';

const DAY_MS = 24 * 3_600_000;

/** Returns the first moment of a day in the time zone. */
export const startOfDay = (time: number, zone: string) =>
  instantOf(Math.floor(clockAt(time, zone) / DAY_MS) * DAY_MS, zone);

/** Returns the first moment of the next day. Days can have 23 to 25 hours. */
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

/** Returns what the zone's clocks show, as if it were a time in UTC. */
function clockAt(time: number, zone: string): number {
  // Swedish dates have the form of ISO 8601.
  return Date.parse(`${new Date(time).toLocaleString('sv', { timeZone: zone }).replace(' ', 'T')}Z`);
}

/** Returns the first moment at which the zone's clocks show this time, or a later time if they skip it. */
function instantOf(clock: number, zone: string): number {
  const near = (time: number) => clock + time - clockAt(time, zone);
  // If the clocks change on that day, the day before has the old offset, and the day after the new one.
  const moments = [near(clock - DAY_MS), near(clock + DAY_MS)];
  const first = Math.min(...moments);
  return clockAt(first, zone) >= clock ? first : Math.max(...moments);
}
