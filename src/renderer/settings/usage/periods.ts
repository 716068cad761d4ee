import type { UsageGranularity, UsagePoint } from '@vorn/gateway-api/usage';
import { fmtDate, fmtDay, fmtHM, tzAbbrev } from './labels';
import { dayStartIn, HOUR_MS, localMidnight, localYMD, shiftMonths, type Ymd } from './time-zones';

/** The time that one chart covers. */
interface Period {
  start: number;
  /** The first instant after the period. */
  end: number;
  label: string;
}

/** One bar of a chart. */
export interface Bucket {
  date: number;
  /** In percent of the tier's limit. */
  pct: number;
}

const BUCKET_MS = { hour: HOUR_MS, '15min': HOUR_MS / 4, minute: HOUR_MS / 60 };
const WINDOW_HOURS = { '15min': 6, minute: 1 };

/**
 * Returns the period that lies `offset` periods before the present one. Months begin on the day on which the account's
 * limits are renewed; `billingStart` is the beginning of such a month.
 */
export function periodRange(
  granularity: UsageGranularity,
  offset: number,
  billingStart: string | undefined,
  now: number,
  tz: string,
): Period {
  if (granularity === 'day') {
    const [year, month] = localYMD(now, tz);
    const anchor: Ymd = billingStart ? localYMD(Date.parse(billingStart), tz) : [year, month, 1];
    const start = localMidnight(shiftMonths(anchor, -offset), tz);
    const end = localMidnight(shiftMonths(anchor, 1 - offset), tz);
    return { start, end, label: `${fmtDay(start, tz)} – ${fmtDay(end, tz)}` };
  }
  if (granularity === 'hour') {
    const [year, month, day] = localYMD(now, tz);
    const start = localMidnight([year, month, day - offset], tz);
    return { start, end: localMidnight([year, month, day - offset + 1], tz), label: fmtDate(start, tz) };
  }
  // These periods count from local midnight, since in some time zones full hours are not those of UTC.
  const length = WINDOW_HOURS[granularity] * HOUR_MS;
  const midnight = dayStartIn(now, tz);
  const start = midnight + (Math.floor((now - midnight) / length) - offset) * length;
  const end = start + length;
  const times = `${fmtHM(start, tz)}–${fmtHM(end, tz)}`;
  return { start, end, label: `${fmtDay(start, tz)}, ${times} ${tzAbbrev(start, tz)}` };
}

/** Returns where the next bar begins. */
export const bucketEnd = (date: number, granularity: UsageGranularity, tz: string) =>
  // 30 hours always lead into the next day, since a day has 23 to 25 hours.
  granularity === 'day' ? dayStartIn(date + 30 * HOUR_MS, tz) : date + BUCKET_MS[granularity];

/** Returns a bar for every part of the period, also for those without usage. */
export function fillBuckets(
  points: readonly UsagePoint[],
  start: number,
  end: number,
  granularity: UsageGranularity,
  tz: string,
): Bucket[] {
  const used = new Map(points.map(({ periodStart, usagePct }) => [Date.parse(periodStart), usagePct]));
  const buckets: Bucket[] = [];
  for (let date = start; date < end; date = bucketEnd(date, granularity, tz)) {
    buckets.push({ date, pct: used.get(date) ?? 0 });
  }
  return buckets;
}
