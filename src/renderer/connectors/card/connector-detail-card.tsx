import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import type { ReactNode } from 'react';
import { LoadingRow, useHeldLoading } from '../../components/ui/motion/loading';
import { CardScrollRegion } from './card-scroll-region';
import { CollapsibleCard } from './collapsible-card';
import { EmptyRow, ToolErrorBody } from './tool-error-body';

interface ConnectorDetailCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
  icon: ReactNode;
  header: string;
  loadingLabel: string;
  /** The message for a call that doesn't say what went wrong. */
  errorFallback: string;
  /** Limits the card's width. */
  maxWidthClass?: string;
  /** Null while there is nothing to show. */
  children: ReactNode;
  /** Whether the service reported an error in a normal result. `errorMessage` then stands in place of the result. */
  errorOverride?: boolean;
  errorMessage?: string | null;
  emptyMessage?: string;
}

/** The card of one call. */
export function ConnectorDetailCard({
  tc,
  collapsed,
  icon,
  header,
  loadingLabel,
  errorFallback,
  maxWidthClass,
  children,
  errorOverride = false,
  errorMessage = null,
  emptyMessage,
}: ConnectorDetailCardProps) {
  const isRunning = isToolRunning(tc);
  const isLoading = useHeldLoading(isRunning);
  const isError = isToolError(tc) || errorOverride;
  const body = () => {
    if (isError)
      return (
        <CardScrollRegion className="max-h-70">
          <ToolErrorBody result={errorOverride ? errorMessage : tc.result} fallback={errorFallback} />
        </CardScrollRegion>
      );
    if (isLoading) return <LoadingRow label={loadingLabel} />;
    return children ?? (emptyMessage && <EmptyRow label={emptyMessage} />);
  };
  const card = <CollapsibleCard icon={icon} header={header} body={body()} isError={isError} collapsed={collapsed} />;
  return maxWidthClass ? <div className={maxWidthClass}>{card}</div> : card;
}
