// Instants are numbers, in milliseconds. Days, months and clock times are those of a time zone, which is given by its
// IANA name.

export const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;

/** Months count from 1. */
export type Ymd = readonly [year: number, month: number, day: number];

const FORMATS = {
  // Swedish dates have the form of ISO 8601.
  iso: ['sv', { dateStyle: 'short', timeStyle: 'medium' }],
  day: ['en-US', { month: 'short', day: 'numeric' }],
  date: ['en-US', { month: 'short', day: 'numeric', year: 'numeric' }],
  time: ['en-US', { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' }],
  zone: ['en-US', { timeZoneName: 'short' }],
} as const satisfies Record<string, readonly [locale: string, options: Intl.DateTimeFormatOptions]>;

/** Formatters by format and zone. A chart needs them for every bar, and making one takes longer than using it often. */
const formatters = new Map<string, Intl.DateTimeFormat>();

export function formatterFor(format: keyof typeof FORMATS, tz: string): Intl.DateTimeFormat {
  const key = `${format} ${tz}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    const [locale, options] = FORMATS[format];
    formatter = new Intl.DateTimeFormat(locale, { ...options, timeZone: tz });
    formatters.set(key, formatter);
  }
  return formatter;
}

/** Returns how far the zone's clocks are ahead of UTC. */
export function tzOffsetMs(instant: number, tz: string): number {
  const clock = formatterFor('iso', tz).format(instant).replace(' ', 'T');
  return Date.parse(`${clock}Z`) - Math.floor(instant / 1000) * 1000;
}

export function localYMD(instant: number, tz: string): Ymd {
  const clock = new Date(instant + tzOffsetMs(instant, tz));
  return [clock.getUTCFullYear(), clock.getUTCMonth() + 1, clock.getUTCDate()];
}

/**
 * Returns the first instant of a day, also where clocks skip midnight or show it twice. Day 0 is the last day of the
 * month before.
 */
export function localMidnight([year, month, day]: Ymd, tz: string): number {
  const midnight = Date.UTC(year, month - 1, day);
  // If the clocks change around that time, one of these has the old offset, and the other the new one.
  const instants = [midnight - DAY_MS, midnight + DAY_MS].map((near) => midnight - tzOffsetMs(near, tz));
  const first = Math.min(...instants);
  return first + tzOffsetMs(first, tz) >= midnight ? first : Math.max(...instants);
}

export const dayStartIn = (instant: number, tz: string) => localMidnight(localYMD(instant, tz), tz);

/** Returns the same day of another month, or that month's last day if it is too short. */
export function shiftMonths([year, month, day]: Ymd, months: number): Ymd {
  const first = new Date(Date.UTC(year, month - 1 + months, 1));
  const [newYear, newMonth] = [first.getUTCFullYear(), first.getUTCMonth() + 1];
  return [newYear, newMonth, Math.min(day, new Date(Date.UTC(newYear, newMonth, 0)).getUTCDate())];
}
