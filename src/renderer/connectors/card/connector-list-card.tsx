import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { allError, anyRunning } from '@vorn/client-core/feed/tool-call-state';
import type { ReactNode } from 'react';
import { LoadingRow, useHeldLoading } from '../../components/ui/motion/loading';
import { CardScrollRegion } from './card-scroll-region';
import { CollapsibleCard } from './collapsible-card';
import { GrowingRows } from './growing-rows';
import { EmptyRow, ToolErrorBody } from './tool-error-body';

interface ConnectorListCardProps {
  tcs: readonly ToolCallInfo[];
  collapsed: boolean;
  icon: ReactNode;
  header: string;
  loadingLabel: string;
  /** The message for calls that don't say what went wrong. */
  errorFallback: string;
  emptyMessage: string;
  /** The class for the list's greatest height. */
  maxHeightClass?: string;
  /** The rows of all calls together. */
  rows: readonly ReactNode[];
  /** About how high one row is. */
  rowPx?: number;
  /** Whether the service reported an error in a normal result. `errorMessage` then stands in place of the result. */
  errorOverride?: boolean;
  errorMessage?: string | null;
}

/** The greatest height of the list, unless `maxHeightClass` sets another one. */
const MOST_PX = 280;

/** A card for several calls, one after the other, whose results make one list. */
export function ConnectorListCard({
  tcs,
  collapsed,
  icon,
  header,
  loadingLabel,
  errorFallback,
  emptyMessage,
  maxHeightClass = 'max-h-70',
  rows,
  rowPx = 48,
  errorOverride = false,
  errorMessage = null,
}: ConnectorListCardProps) {
  const isHeld = useHeldLoading(anyRunning(tcs));
  const isError = allError(tcs) || errorOverride;
  const isLoading = isHeld && !isError;
  const hasRows = rows.length > 0;
  const body = () => {
    if (isLoading) return <LoadingRow label={loadingLabel} />;
    if (hasRows) return null;
    if (!isError) return <EmptyRow label={emptyMessage} />;
    return <ToolErrorBody result={errorOverride ? errorMessage : (tcs[0]?.result ?? null)} fallback={errorFallback} />;
  };
  return (
    <CollapsibleCard
      icon={icon}
      header={header}
      body={
        <CardScrollRegion className={maxHeightClass}>
          <div className={hasRows ? '@container py-1.5' : ''}>
            <GrowingRows rows={rows} rowPx={rowPx} step={Math.ceil(MOST_PX / rowPx)} />
            {body()}
          </div>
        </CardScrollRegion>
      }
      isError={isError}
      collapsed={collapsed}
    />
  );
}
