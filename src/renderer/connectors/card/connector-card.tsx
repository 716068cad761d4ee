import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { allError, anyRunning, isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { type ReactNode, useRef } from 'react';
import { LongText } from '../../components/ui/long-text';
import { LoadingRow, useHeldLoading } from '../../components/ui/motion/loading';
import { CardFrame } from '../../tools/cards/card-frame';
import { ScrollBox } from '../../tools/cards/scroll-box';
import { GrowingRows } from './growing-rows';
import { useNonFocusableSubtree } from './use-non-focusable-subtree';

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

interface CardScrollRegionProps {
  /** Sets the greatest height, and the spacing. */
  className: string;
  children: ReactNode;
}

/** The part of a card that scrolls by itself. */
export const CardScrollRegion = ({ className, children }: CardScrollRegionProps) => (
  <ScrollBox tabIndex={-1} className={className}>
    {children}
  </ScrollBox>
);

interface CollapsibleCardProps {
  icon: ReactNode;
  /** It is cut to fit into one line. */
  header: string;
  /** Drawn only while the card is open. */
  body: ReactNode;
  isError: boolean;
  /**
   * Whether the card begins closed. If this changes to true, as when the turn ends, the card closes unless its user has
   * opened it.
   */
  collapsed: boolean;
  hasBody?: boolean;
}

/** A card whose content is only for the mouse: Tab goes from header to header. */
export const CollapsibleCard = ({ header, body, ...frame }: CollapsibleCardProps) => (
  <CardFrame title={header} {...frame}>
    <MouseOnly>{body}</MouseOnly>
  </CardFrame>
);

function MouseOnly({ children }: { children: ReactNode }) {
  const content = useRef<HTMLDivElement>(null);
  useNonFocusableSubtree(content);
  return <div ref={content}>{children}</div>;
}

/** The spacing of a sentence that stands below the header's text. */
const SENTENCE = 'py-2.5 pr-3 pl-9';

interface ToolErrorBodyProps {
  result: string | null;
  /** The message for a call that doesn't say what went wrong. */
  fallback: string;
  /** Sets the spacing. */
  className?: string;
}

export const ToolErrorBody = ({ result, fallback, className = SENTENCE }: ToolErrorBodyProps) => (
  <div className={`text-normal text-primary ${className}`}>
    <LongText text={result?.trim() ? result : fallback} />
  </div>
);

interface EmptyRowProps {
  label: string;
  /** Sets the spacing. */
  className?: string;
}

/** Says that there is nothing to show. */
export const EmptyRow = ({ label, className = SENTENCE }: EmptyRowProps) => (
  <p className={`text-normal text-muted ${className}`}>{label}</p>
);
