import { type UsageTier, usage } from '@vorn/gateway-api/usage';
import { useMemo, useState } from 'react';
import { useVornStore } from '../../store/session/session-scope';
import { UsageNote } from './usage-note';
import { useUsage } from './use-usage';

/** Models with a smaller share are left out of a whole month. */
const NOISE_PCT = 1;

/** The height of the table's head, with the space below the table. */
const HEAD_PX = 36;
const ROW_PX = 32;

interface TokenBreakdownProps {
  start: number;
  end: number;
  tier: UsageTier;
  hideNoise: boolean;
}

/** The share of each model in the usage of a period. */
export function TokenBreakdown({ start, end, tier, hideNoise }: TokenBreakdownProps) {
  const models = useVornStore((state) => state.availableModels);
  const query = useMemo(
    () => ({ start: new Date(start), end: new Date(end), tier, hideNoise }),
    [start, end, tier, hideNoise],
  );
  const { shown, isLate } = useUsage('fetchUsageBreakdown', usage.breakdown, query);
  const answer = shown?.answer ?? [];
  const rows = answer
    .map((row) => ({
      modelId: row.modelId,
      totalPct: row.inputPct + row.outputPct + row.cacheReadPct + row.cacheWritePct,
    }))
    .filter(({ totalPct }) => !shown?.query.hideNoise || totalPct >= NOISE_PCT)
    .sort((one, other) => other.totalPct - one.totalPct);

  // The table never gets lower. Otherwise, choosing another bar could make the page shorter and move the chart away
  // from the pointer.
  const [mostRows, setMostRows] = useState(1);
  if (rows.length > mostRows) setMostRows(rows.length);

  const hasFailed = shown !== null && shown.answer === null;
  const reason = answer.length > 0 ? 'No models above 1% in this period' : 'No usage in this period';
  return (
    <div style={{ minHeight: HEAD_PX + ROW_PX * mostRows }} className="flex flex-col pb-2">
      {rows.length === 0 ? (
        // Stands below the chart's note, which leaves room for the scale.
        <div className="flex h-16 items-center justify-center pr-11">
          {(shown || isLate) && (
            <UsageNote isLate={isLate}>{hasFailed ? "Couldn't load model usage" : reason}</UsageNote>
          )}
        </div>
      ) : (
        <>
          <p className="text-small text-faint flex h-7 items-center justify-between">
            <span>Model</span>
            <span>Usage</span>
          </p>
          {rows.map(({ modelId, totalPct }) => (
            <div key={modelId} className="border-line-faint text-normal h-row flex items-center gap-4 border-t">
              <span className="text-primary truncate">
                {models.find((model) => model.modelId === modelId)?.name ?? modelId}
              </span>
              <span className="text-highlight ml-auto font-mono tabular-nums">{fmtShare(totalPct)}</span>
            </div>
          ))}
        </>
      )}
    </div>
  );
}

/** Formats a model's share of the usage. */
function fmtShare(percent: number): string {
  if (percent === 0) return '0%';
  if (percent < 0.05) return '<0.1%';
  return `${percent.toFixed(percent >= 10 ? 0 : 1)}%`;
}
