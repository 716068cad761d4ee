/*
 * Compares the usage that a gateway counts with what the client reads and draws. One test follows
 * a single step from its live cost to the costs of the thread, the quota and the breakdown by
 * model. The others set the clock to moments near clock changes or in zones with half-hour
 * offsets, and check which column the work falls into and how many bars the chart gets. There the
 * clock is set before the gateway opens, so that the work happens at the chosen moment.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { threads } from '@vorn/gateway-api/threads';
import { usage } from '@vorn/gateway-api/usage';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fillBuckets, periodRange } from '../../src/renderer/settings/usage/periods';
import { signIn } from './sign-in';

test('what a step costs is told live, kept with its thread, and counted as usage', async () => {
  const { http, client } = await signIn(await openGateway());
  const id = await client.startThread('Hello');
  const feed = client.connect(`/ws/tasks/${id}`);
  await feed.until(({ type }) => type === 'connected');
  await threads.sendMessage(http, id, {
    prompt: 'And now?',
    modelSelection: { id: 'tamsel-deep', thinking: { enabled: true } },
  });
  const { api_message_id, dollar_cost } = await feed.until(({ type }) => type === 'task.cost');
  // This searches the frames received so far and does not wait, so it relies on the message of a
  // step arriving before its cost.
  const step = feed.frames.find(({ type }) => type === 'agent.message');
  expect(step.payload).toMatchObject({ api_message_id, model_id: 'tamsel-deep' });

  const costs = await threads.fetchThreadCosts(http, id);
  // The first cost comes from "Hello", which ran on another model; the second is the step that was
  // just seen live.
  expect(costs).toMatchObject([
    { threadId: id, modelId: 'tamsel-steady' },
    { threadId: id, modelId: 'tamsel-deep', apiMessageId: api_message_id, dollarCost: dollar_cost },
  ]);
  const { standard, premium, periodStart, periodEnd } = await usage.quota(http);
  expect(standard.usagePct).toBeGreaterThan(0);
  const period = { start: new Date(periodStart), end: new Date(periodEnd) };
  const [deep, ...others] = await usage.breakdown(http, { ...period, tier: 'premium' });
  expect(others).toEqual([]);
  expect(deep).toMatchObject({ modelId: 'tamsel-deep', outputTokens: costs[1]?.outputTokens });
  const shares = [deep?.inputPct, deep?.outputPct, deep?.cacheReadPct, deep?.cacheWritePct];
  // Only one model was used in this tier, so its four shares must add up to the usage of the whole
  // tier. The comparison leaves room for rounding.
  expect(shares.reduce((sum = 0, share = 0) => sum + share)).toBeCloseTo(premium.usagePct, 4);
});

/** A moment when the user was at work, and the start of the column that it belongs to. */
const moments = [
  ['day', 'Europe/Berlin', '2026-03-28T23:30:00Z', '2026-03-28T23:00:00.000Z'],
  ['day', 'Europe/Berlin', '2026-03-29T22:30:00Z', '2026-03-29T22:00:00.000Z'],
  ['day', 'America/Santiago', '2026-09-06T04:30:00Z', '2026-09-06T04:00:00.000Z'],
  ['day', 'Asia/Kolkata', '2026-03-10T18:29:59Z', '2026-03-09T18:30:00.000Z'],
  ['hour', 'Asia/Kolkata', '2026-03-10T18:31:00Z', '2026-03-10T18:30:00.000Z'],
  ['15min', 'America/New_York', '2026-03-08T07:16:00Z', '2026-03-08T07:15:00.000Z'],
] as const;

// The rows are chosen for days without 24 hours or without a midnight. In Santiago the clock jumps
// from 00:00 to 01:00 on 6 September 2026, so that day starts at 04:00 UTC, and work at 04:30 UTC
// belongs to it. In Kolkata 18:29:59 UTC is the last second of a day that began at 18:30 UTC the
// day before.
test.each(moments)('by the %s in %s, work at %s counts from %s', async (granularity, timezone, time, column) => {
  // Only the date is faked. Timers keep running, as requests and polls depend on them.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(time) });
  onTestFinished(() => void vi.useRealTimers());
  const { http, client } = await signIn(await openGateway());
  await client.startThread('Hello');
  // An hour on either side of the column's start takes in the column before it as well, so work
  // that was counted there would show up.
  const day = { start: new Date(Date.parse(column) - 36e5), end: new Date(Date.parse(column) + 36e5) };
  const points = await usage.graph(http, { granularity, timezone, ...day });
  expect(points.filter(({ usagePct }) => usagePct > 0).map(({ periodStart }) => periodStart)).toEqual([column]);
});

/** A moment when the user was at work, and how many bars the chart of that period has. */
const charts = [
  ['hour', 'America/New_York', '2026-03-08T07:16:00Z', 23],
  ['day', 'America/Santiago', '2026-09-06T04:30:00Z', 30],
  ['minute', 'Asia/Kolkata', '2026-03-10T19:45:00Z', 60],
] as const;

// The hourly chart covers 8 March 2026 in New York, when the clock skips from 2:00 to 3:00, hence
// 23 bars and not 24.
test.each(charts)('by the %s in %s, the chart of %s has %i bars with the values of the gateway', async (...chart) => {
  const [granularity, timezone, time, count] = chart;
  const now = Date.parse(time);
  vi.useFakeTimers({ toFake: ['Date'], now });
  onTestFinished(() => void vi.useRealTimers());
  const { http, client } = await signIn(await openGateway());
  await client.startThread('Hello');
  const { start, end } = periodRange(granularity, 0, undefined, now, timezone);
  const period = { start: new Date(start), end: new Date(end) };
  const points = await usage.graph(http, { granularity, timezone, ...period });
  const bars = fillBuckets(points, start, end, granularity, timezone);
  // The client works out its own columns and fills gaps. If its borders differed from those of the
  // gateway, bars would be added or moved, and this comparison would fail.
  expect(bars).toEqual(points.map(({ periodStart, usagePct }) => ({ date: Date.parse(periodStart), pct: usagePct })));
  expect(bars).toHaveLength(count);
  expect(bars.findLast(({ date }) => date <= now)?.pct).toBeGreaterThan(0);
});
