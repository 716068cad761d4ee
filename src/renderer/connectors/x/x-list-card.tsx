import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { ReactNode } from 'react';
import { XLogo } from '../../brands/x-logo';
import { ConnectorListCard } from '../card/connector-list-card';
import { parseXError, REQUEST_FAILED, xErrorMessage } from './x-errors';
import { listHeader } from './x-headers';

interface XListCardProps {
  tcs: readonly ToolCallInfo[];
  collapsed: boolean;
  noun: 'tweet' | 'user';
  /** The rows of all calls together. */
  rows: readonly ReactNode[];
  /** Whether X has more than it sent. */
  hasMore: boolean;
}

/** The card of calls that list tweets or people. */
export function XListCard({ tcs, collapsed, noun, rows, hasMore }: XListCardProps) {
  const error = tcs.map(parseXError).find((found) => found !== null);
  return (
    <ConnectorListCard
      tcs={tcs}
      collapsed={collapsed}
      icon={<XLogo size={13} />}
      header={listHeader(tcs, noun, rows.length, hasMore)}
      loadingLabel="Querying X…"
      errorFallback={REQUEST_FAILED}
      emptyMessage={`No ${noun}s.`}
      rows={rows}
      rowPx={noun === 'tweet' ? 74 : 62}
      errorOverride={error !== undefined}
      errorMessage={error && xErrorMessage(error)}
    />
  );
}
