import type { UsageGranularity } from '@vorn/gateway-api/usage';
import { formatterFor, localYMD } from './time-zones';

export const fmtDay = (instant: number, tz: string) => formatterFor('day', tz).format(instant);

export const fmtDate = (instant: number, tz: string) => formatterFor('date', tz).format(instant);

export const fmtHM = (instant: number, tz: string) => formatterFor('time', tz).format(instant);

export const tzAbbrev = (instant: number, tz: string) =>
  formatterFor('zone', tz)
    .formatToParts(instant)
    .find(({ type }) => type === 'timeZoneName')?.value ?? 'UTC';

/** Returns the name of a bar. */
export const bucketLabel = (instant: number, granularity: UsageGranularity, tz: string) =>
  granularity === 'day' ? fmtDay(instant, tz) : `${fmtHM(instant, tz)} ${tzAbbrev(instant, tz)}`;

/** Returns the label below a bar. */
export function tickLabel(instant: number, granularity: UsageGranularity, tz: string): string {
  if (granularity !== 'day') return fmtHM(instant, tz);
  const [, month, day] = localYMD(instant, tz);
  return `${month}/${day}`;
}
