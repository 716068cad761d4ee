import { useState } from 'react';
import { SettingsBlock } from '../rows';
import type { Bucket } from './periods';
import { TierToggle } from './tier-toggle';
import { UsageChart } from './usage-chart';

export const title = 'Usage';

const START = Date.parse('2026-05-18T00:00Z');
const HOURS = [0, 0, 0, 0, 0, 0, 0, 0.1, 0.4, 0.9, 0.7, 0.5, 0.1, 0.6, 0.8, 0.5, 0.9, 1.6, 0.4, 0, 0, 0.1, 0, 0];
const bars = (values: readonly number[], length: number): Bucket[] =>
  values.map((pct, index) => ({ date: START + index * length, pct }));
const DAY = bars(HOURS, 3_600_000);
const HOUR = bars([...HOURS, ...HOURS, ...HOURS.slice(12)], 60_000);
const QUIET = DAY.map(({ date }) => ({ date, pct: 0 }));

export default function UsageSamples() {
  const [tier, setTier] = useState<'standard' | 'premium'>('standard');
  const [picked, setPicked] = useState<number | null>(null);
  const chart = {
    granularity: 'hour',
    tz: 'UTC',
    drillStart: picked,
    onBarClick: ({ date }: Bucket) => setPicked(date === picked ? null : date),
    isLate: false,
    error: false,
  } as const;
  return (
    <>
      <TierToggle tier={tier} onSelect={setTier} />
      <SettingsBlock className="w-full space-y-4 py-4">
        <UsageChart {...chart} buckets={DAY} />
        <UsageChart {...chart} buckets={HOUR} granularity="minute" />
        <UsageChart {...chart} buckets={QUIET} />
        <UsageChart {...chart} buckets={null} isLate />
        <UsageChart {...chart} buckets={null} error />
      </SettingsBlock>
    </>
  );
}
