import type { UsageGranularity } from '@vorn/gateway-api/usage';
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../components/ui/motion/reduced-motion';
import { bucketLabel, tickLabel } from './labels';
import type { Bucket } from './periods';
import { UsageNote } from './usage-note';

/** How many bars share one label. */
const TICK_STEPS: Record<UsageGranularity, number> = { day: 5, hour: 6, '15min': 4, minute: 10 };
/** The time between the entrance of the first bar and that of the last. */
const ENTRANCE_MS = 240;

interface UsageChartProps {
  /** Null while the usage is unknown. */
  buckets: readonly Bucket[] | null;
  granularity: UsageGranularity;
  tz: string;
  /** The start of the selected bar; null if none is selected. */
  drillStart: number | null;
  onBarClick(bucket: Bucket): void;
  /** Whether loading takes long enough to show it. */
  isLate: boolean;
  error: boolean;
}

export function UsageChart(props: UsageChartProps) {
  const { buckets, granularity, tz, isLate, error } = props;
  const maxPct = Math.max(0, ...(buckets ?? []).map(({ pct }) => pct));
  const yMax = maxPct <= 1 ? 1 : Math.min(100, Math.ceil(1.2 * maxPct));
  const isEmpty = buckets !== null && maxPct === 0;
  return (
    <div className="text-small text-faint tabular-nums">
      <div className="relative h-44">
        {[1, 0.5, 0].map((share, line) => (
          <div key={share} style={{ top: `${line * 50}%` }} className="absolute inset-x-0 flex items-center">
            <span className={`h-px flex-1 ${share ? 'bg-line-faint' : 'bg-line'}`} />
            <span className="h-0 w-11 text-right leading-0">{buckets && fmtPct(yMax * share)}</span>
          </div>
        ))}
        {buckets && <Bars {...props} buckets={buckets} yMax={yMax} />}
        {(isLate || error || isEmpty) && (
          <div className="pointer-events-none absolute inset-y-0 right-11 left-0 flex items-center justify-center">
            <div className="bg-surface-raised px-3">
              <UsageNote isLate={isLate}>{error ? "Couldn't load usage data" : 'No usage in this period'}</UsageNote>
            </div>
          </div>
        )}
      </div>
      <div aria-hidden="true" className="@container mr-11 flex h-6 pt-2">
        {buckets?.map(({ date }, index) => (
          <span
            key={date}
            // The first label begins where the lines do. In a narrow chart, the next one has to keep its distance.
            className={`flex w-0 flex-1 whitespace-nowrap ${index ? '@md:justify-center' : ''}`}
          >
            {index % TICK_STEPS[granularity] ? '' : tickLabel(date, granularity, tz)}
          </span>
        ))}
      </div>
    </div>
  );
}

/** Formats a percentage for the scale. */
const fmtPct = (percent: number) => `${Number.isInteger(percent) ? percent : percent.toFixed(1)}%`;

interface BarsProps extends UsageChartProps {
  buckets: readonly Bucket[];
  /** The highest percentage of the scale. */
  yMax: number;
}

function Bars({ buckets, yMax, granularity, tz, drillStart, onBarClick }: BarsProps) {
  /** The bar under the pointer or with the focus. */
  const [hovered, setHovered] = useState<number | null>(null);
  const plot = useRef<HTMLDivElement>(null);
  /** The bar at which the Tab key stops. */
  const [reached, setReached] = useState(0);

  useLayoutEffect(() => {
    if (prefersReducedMotion()) return;
    const entrances = Array.from(plot.current?.children ?? [], (column, index) =>
      column.firstElementChild?.animate([{ transform: 'scaleY(0)' }, {}], {
        duration: 250,
        delay: (index / buckets.length) * ENTRANCE_MS,
        easing: 'cubic-bezier(0.22, 0.61, 0.36, 1)',
        fill: 'backwards',
      }),
    );
    return () => {
      for (const entrance of entrances) entrance?.cancel();
    };
  }, [buckets]);

  return (
    <div
      ref={plot}
      role="toolbar"
      aria-label="Usage"
      onKeyDown={moveFocus}
      onPointerLeave={() => setHovered(null)}
      className="absolute inset-y-0 right-11 left-0 flex"
    >
      {buckets.map((bucket, index) => {
        const { date, pct } = bucket;
        const height = pct && Math.min(100, Math.max(1.5, (pct / yMax) * 100));
        const isHovered = date === hovered;
        const strength = drillStart !== null && date !== drillStart ? 35 : isHovered ? 70 : 100;
        const name = bucketLabel(date, granularity, tz);
        const value = `${pct.toFixed(1)}%`;
        return (
          <button
            key={date}
            type="button"
            tabIndex={index === Math.min(reached, buckets.length - 1) ? 0 : -1}
            aria-label={`${name}, ${value}`}
            aria-pressed={date === drillStart}
            aria-disabled={!pct}
            onPointerEnter={() => setHovered(date)}
            onFocus={() => {
              setReached(index);
              setHovered(date);
            }}
            onBlur={() => setHovered(null)}
            onClick={(event) => {
              if (!pct) return;
              event.stopPropagation(); // a click elsewhere clears the selection
              onBarClick(bucket);
            }}
            className="relative flex w-0 flex-1 cursor-default items-end justify-center"
          >
            <span
              style={{
                height: pct ? `${height}%` : 1,
                // Mixed with the background instead of transparent, so that the lines behind the bar don't show.
                background: pct
                  ? `color-mix(in srgb, var(--color-accent) ${strength}%, var(--color-surface-raised))`
                  : 'var(--color-surface-strong)',
              }}
              className={`rounded-t-hit max-w-[calc(100%-2px)] origin-bottom ${buckets.length > 31 ? 'w-1.5' : 'w-3'}`}
            />
            {isHovered && (
              <span
                style={{ bottom: `calc(${Math.min(72, height)}% + 8px)` }}
                className="border-line bg-popover-bg shadow-popover text-muted rounded-large pointer-events-none absolute left-1/2 z-1 flex h-6.5 -translate-x-1/2 items-center gap-2 border px-2 whitespace-nowrap"
              >
                {name}
                <span className="text-highlight font-medium">{value}</span>
              </span>
            )}
          </button>
        );
      })}
    </div>
  );
}

/** Moves the focus between bars by the arrow keys, Home and End. The Tab key stops at only one of them. */
function moveFocus(event: KeyboardEvent<HTMLElement>) {
  if (event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return;
  const columns = [...event.currentTarget.children];
  const index = columns.indexOf(event.target as Element);
  const next = { ArrowLeft: index - 1, ArrowRight: index + 1, Home: 0, End: columns.length - 1 }[event.key];
  if (next === undefined) return;
  event.preventDefault();
  (columns[next] as HTMLElement | undefined)?.focus();
}
