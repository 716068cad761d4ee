import { totalDollars } from '@vorn/client-core/account/costs-slice';
import { CopyableId } from '../../components/copyable-id';
import { costBreakdown, formatCost } from '../../components/cost-text';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import type { RowMetrics } from '../transcript/use-row-metrics';
import { FeedbackIcons } from './feedback-icons';
import { ClockTime, RightGutter, RowGutter, useGutters } from './gutters';

interface MetricsBarProps {
  threadId: string;
  /** The id of the response. */
  eventId: string;
  timestamp: Date;
  /** The response has text that can be rated. */
  canFeedback: boolean;
  metrics: RowMetrics | undefined;
}

/** The columns beside a finished response: ratings, time and costs. */
export function MetricsBar({ threadId, eventId, timestamp, canFeedback, metrics }: MetricsBarProps) {
  const { hasFeedback, hasDebugInfo } = useGutters();
  const isRated = hasFeedback && canFeedback;
  if (!isRated && !hasDebugInfo) return null;
  const costs = metrics?.costs ?? [];
  const dollars = totalDollars(costs);
  return (
    <>
      <RowGutter side="left">
        {hasDebugInfo && <CopyableId value={eventId} label="Copy message id" truncate />}
        {isRated && <FeedbackIcons threadId={threadId} eventId={eventId} feedback={metrics?.feedback} />}
      </RowGutter>
      {hasDebugInfo && (
        <RightGutter>
          <ClockTime at={timestamp} />
          {dollars > 0 && <Tooltip message={costBreakdown(costs)}>{formatCost(dollars)}</Tooltip>}
        </RightGutter>
      )}
    </>
  );
}
