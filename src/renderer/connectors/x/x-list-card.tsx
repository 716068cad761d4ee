import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { anyRunning } from '@vorn/client-core/feed/tool-call-state';
import type { ReactNode } from 'react';
import { XLogo } from '../../brands/x-logo';
import { asText } from '../../references/outside-record';
import { callArgs, callToolName } from '../../tools/connector-calls';
import { ConnectorListCard } from '../card/connector-card';
import { isCallError, parseXError, REQUEST_FAILED, xErrorMessage } from './x-errors';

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

/** Returns the header for calls that list tweets or people. */
export function listHeader(
  tcs: readonly ToolCallInfo[],
  noun: 'tweet' | 'user',
  count: number,
  hasMore: boolean,
): string {
  const [only] = tcs.length === 1 ? tcs : [];
  const queries = `${tcs.length} queries`;
  if (anyRunning(tcs)) return `Loading ${only ? describeCall(only, noun) : `${noun}s (${queries})`}`;
  if (tcs.every(isCallError)) return noun === 'tweet' ? 'Tweets failed' : 'Users failed';
  return `${count}${hasMore ? '+' : ''} ${noun}${count === 1 ? '' : 's'} (${only ? describeCall(only, noun) : queries})`;
}

/** Returns what a call lists, like "search: tides". */
function describeCall(tc: ToolCallInfo, noun: string): string {
  const { query, user } = callArgs(tc);
  const name = asText(user)?.replace(/^@/, '');
  switch (callToolName(tc)) {
    case 'mcp_x_search_tweets':
      return asText(query) ? `search: ${query}` : 'search';
    case 'mcp_x_get_user_timeline':
      return name ? `@${name}'s posts` : 'user posts';
    case 'mcp_x_get_my_timeline':
      return 'your timeline';
    case 'mcp_x_get_my_notifications':
      return 'your mentions';
    case 'mcp_x_get_my_followers':
      return 'your followers';
    case 'mcp_x_get_user_following':
      return name ? `@${name} follows` : 'following';
    case 'mcp_x_get_tweet_engagers':
      return 'engagers';
    default:
      return `${noun}s`;
  }
}
