import type { UsageGranularity } from '@vorn/gateway-api/usage';
import { expect, test } from 'vitest';
import { fillBuckets, periodRange } from './periods';
import { HOUR_MS, localMidnight, localYMD } from './time-zones';

// Zones that are half or a quarter of an hour off, and zones whose clocks change by half an hour, skip midnight or show
// it twice.
const ZONES = [
  'America/New_York',
  'America/Santiago',
  'America/Havana',
  'Asia/Kolkata',
  'Asia/Kathmandu',
  'Australia/Lord_Howe',
  'Pacific/Apia',
];

test.each(ZONES)('in %s, each day begins at its first instant', (tz) => {
  for (let day = 1; day <= 366; day++) {
    const start = localMidnight([2026, 1, day], tz);
    const dates = [start - 1, start].map((instant) => localYMD(instant, tz));
    expect(dates).toEqual([day - 1, day].map((each) => localYMD(Date.UTC(2026, 0, each), 'UTC')));
  }
});

test.each(ZONES)('in %s, the present period has the present in it, and begins where the one before ends', (tz) => {
  for (const change of ['2026-03-08', '2026-04-05', '2026-09-06', '2026-10-04', '2026-11-01']) {
    for (let now = Date.parse(change) - 24 * HOUR_MS; now < Date.parse(change) + 48 * HOUR_MS; now += HOUR_MS / 4) {
      for (const granularity of ['day', 'hour', '15min', 'minute'] as const) {
        const { start, end } = periodRange(granularity, 0, undefined, now, tz);
        expect(start <= now && now < end, `${granularity} at ${new Date(now).toISOString()}`).toBe(true);
        expect(periodRange(granularity, 1, undefined, now, tz).end).toBe(start);
      }
    }
  }
});

interface Case {
  tz: string;
  granularity: UsageGranularity;
  offset?: number;
  billingStart?: string;
  now: string;
  label: string;
  /** The first instant of the first bar and of the last. */
  from: string;
  to: string;
  bars: number;
}

const cases: Case[] = [
  {
    tz: 'America/New_York',
    granularity: 'hour',
    now: '2026-03-08T18:00Z',
    label: 'Mar 8, 2026',
    from: '2026-03-08T05:00Z',
    to: '2026-03-09T03:00Z',
    bars: 23,
  },
  {
    tz: 'America/New_York',
    granularity: 'hour',
    offset: 1,
    now: '2026-11-02T18:00Z',
    label: 'Nov 1, 2026',
    from: '2026-11-01T04:00Z',
    to: '2026-11-02T04:00Z',
    bars: 25,
  },
  {
    tz: 'America/Santiago',
    granularity: 'day',
    offset: 1,
    now: '2026-10-20T12:00Z',
    label: 'Sep 1 – Oct 1',
    from: '2026-09-01T04:00Z',
    to: '2026-09-30T03:00Z',
    bars: 30,
  },
  {
    tz: 'Pacific/Apia', // in 2011, this zone skipped December 30th
    granularity: 'day',
    now: '2011-12-15T12:00Z',
    label: 'Dec 1 – Jan 1',
    from: '2011-12-01T10:00Z',
    to: '2011-12-30T10:00Z',
    bars: 30,
  },
  {
    tz: 'UTC',
    granularity: 'day',
    offset: 2,
    billingStart: '2026-03-31T09:00Z',
    now: '2026-04-02T00:00Z',
    label: 'Jan 31 – Feb 28',
    from: '2026-01-31T00:00Z',
    to: '2026-02-27T00:00Z',
    bars: 28,
  },
  {
    tz: 'America/New_York',
    granularity: '15min',
    now: '2026-05-21T23:59Z',
    label: 'May 21, 18:00–00:00 EDT',
    from: '2026-05-21T22:00Z',
    to: '2026-05-22T03:45Z',
    bars: 24,
  },
  {
    tz: 'Asia/Kathmandu',
    granularity: 'minute',
    now: '2026-03-10T19:20Z',
    label: 'Mar 11, 01:00–02:00 GMT+5:45',
    from: '2026-03-10T19:15Z',
    to: '2026-03-10T20:14Z',
    bars: 60,
  },
];

test.each(cases)('$label in $tz has $bars bars', ({ tz, granularity, offset = 0, billingStart, now, ...expected }) => {
  const { start, end, label } = periodRange(granularity, offset, billingStart, Date.parse(now), tz);
  const buckets = fillBuckets([{ periodStart: expected.to, usagePct: 2 }], start, end, granularity, tz);
  expect(label).toBe(expected.label);
  expect(buckets).toHaveLength(expected.bars);
  expect(buckets[0]).toEqual({ date: Date.parse(expected.from), pct: 0 });
  expect(buckets.at(-1)).toEqual({ date: Date.parse(expected.to), pct: 2 });
});
