import { type UsageGranularity, type UsageTier, usage } from '@vorn/gateway-api/usage';
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { IconButton } from '../../components/ui/controls/icon-button';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { useMinute } from '../../components/ui/use-minute';
import { useVornStore } from '../../store/session/session-scope';
import { SettingsBlock } from '../rows';
import { type Bucket, bucketEnd, fillBuckets, periodRange } from './periods';
import { TierToggle } from './tier-toggle';
import { TokenBreakdown } from './token-breakdown';
import { UsageChart } from './usage-chart';
import { useUsage } from './use-usage';

const GRANULARITIES: readonly UsageGranularity[] = ['day', 'hour', '15min', 'minute'];
const GRANULARITY_LABELS: Record<UsageGranularity, string> = {
  day: 'Daily',
  hour: 'Hourly',
  '15min': '15 min',
  minute: '1 min',
};

/** A chart of how much of a tier's limit was used when, and the models that used it. */
export function UsageGraphCard() {
  const timezone = useVornStore((state) => state.timezone) ?? 'UTC';
  const billingStart = useVornStore((state) => state.usageQuota?.periodStart);
  const now = useMinute().getTime();
  const [granularity, setGranularity] = useState<UsageGranularity>('day');
  const [tier, setTier] = useState<UsageTier>('standard');
  /** How many periods the chart is behind the present one. */
  const [offset, setOffset] = useState(0);

  const { start, end, label } = periodRange(granularity, offset, billingStart, now, timezone);
  const query = useMemo(
    () => ({ granularity, start: new Date(start), end: new Date(end), timezone, tier }),
    [granularity, start, end, timezone, tier],
  );
  const { shown, isLate } = useUsage('fetchUsageGraph', usage.graph, query);
  const buckets = useMemo(() => {
    if (!shown?.answer) return null;
    const { start, end, granularity, timezone } = shown.query;
    return fillBuckets(shown.answer, start.getTime(), end.getTime(), granularity, timezone);
  }, [shown]);

  /** The bar whose models are shown. It counts only while the chart shows the same query. */
  const [picked, setPicked] = useState<{ query: typeof query; start: number; end: number } | null>(null);
  const drill = picked?.query === query ? picked : null;
  const pick = ({ date }: Bucket) =>
    setPicked(
      drill?.start === date || shown?.query !== query
        ? null
        : { query, start: date, end: bucketEnd(date, granularity, timezone) },
    );
  useEffect(() => {
    if (!drill) return;
    const clear = () => setPicked(null);
    document.addEventListener('click', clear);
    return () => document.removeEventListener('click', clear);
  }, [drill]);

  return (
    <SettingsBlock>
      <div className="flex flex-wrap items-center gap-2 pt-3 pb-6">
        <div className="-ml-1.5 flex items-center gap-0.5">
          <IconButton icon={ChevronLeft} aria-label="Previous period" onClick={() => setOffset(offset + 1)} />
          <span role="status" className="text-normal text-highlight min-w-28 text-center tabular-nums">
            {label}
          </span>
          <IconButton
            icon={ChevronRight}
            aria-label="Next period"
            disabled={offset === 0}
            onClick={() => setOffset(offset - 1)}
          />
        </div>
        <div className="ml-auto flex gap-2">
          <TierToggle tier={tier} onSelect={setTier} />
          <Dropdown
            aria-label="Interval"
            minWidth={88}
            options={GRANULARITIES}
            selected={granularity}
            label={(each) => GRANULARITY_LABELS[each]}
            onSelect={(chosen) => {
              setGranularity(chosen);
              setOffset(0);
            }}
          />
        </div>
      </div>
      <UsageChart
        buckets={buckets}
        granularity={shown?.query.granularity ?? granularity}
        tz={timezone}
        drillStart={drill?.start ?? null}
        onBarClick={pick}
        isLate={isLate}
        error={shown !== null && shown.answer === null}
      />
      <div className="pt-4">
        <TokenBreakdown
          start={drill?.start ?? start}
          end={drill?.end ?? end}
          tier={tier}
          hideNoise={granularity === 'day' && !drill}
        />
      </div>
    </SettingsBlock>
  );
}
