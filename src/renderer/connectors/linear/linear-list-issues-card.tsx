import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { allError, anyRunning } from '@vorn/client-core/feed/tool-call-state';
import { counted } from '@vorn/client-core/text/counted';
import { memo } from 'react';
import { columnsOf, type IssueColumns, IssueRow } from '../../references/issue-cards';
import { readLinearIssue } from '../../references/linear-issue';
import { callArgs } from '../../tools/connector-calls';
import { firstText } from '../../tools/first-text';
import { ConnectorListCard } from '../card/connector-card';
import { listedIssues, parseResult } from './linear-answers';
import { LINEAR_CARD } from './linear-get-issue-card';

interface LinearListIssuesCardProps {
  tcs: readonly ToolCallInfo[];
  collapsed: boolean;
}

/** The issues that the agent has looked through. */
export function LinearListIssuesCard({ tcs, collapsed }: LinearListIssuesCardProps) {
  const issues = listedIssues(tcs);
  const columns = columnsOf(issues);
  return (
    <ConnectorListCard
      tcs={tcs}
      collapsed={collapsed}
      header={issueListHeader(tcs, issues)}
      emptyMessage="No matching issues."
      maxHeightClass="max-h-50"
      rowPx={32}
      rows={issues.map((record) => <ListedIssue key={record.id} record={record} {...columns} />)}
      {...LINEAR_CARD}
    />
  );
}

/** Reads the issue only when it is drawn. */
const ListedIssue = memo(function ListedIssue({ record, ...columns }: { record: unknown } & IssueColumns) {
  return <IssueRow issue={readLinearIssue(record)} height="h-row" {...columns} />;
});

/** Returns a header like "Listed 25+ issues (team: Map)". */
export function issueListHeader(calls: readonly ToolCallInfo[], issues = listedIssues(calls)): string {
  const [first] = calls;
  const asked = calls.length === 1 && first ? summarize(callArgs(first)) : `${calls.length} queries`;
  if (anyRunning(calls)) return `Listing issues (${asked})`;
  if (allError(calls)) return 'List failed';
  const more = calls.some((call) => parseResult(call)?.hasNextPage) ? '+' : '';
  return `Listed ${counted(issues.length, 'issue').replace(' ', `${more} `)} (${asked})`;
}

/** Returns what the agent asked for, as in "team: Map, limit 20". */
function summarize({ team, project, assignee, status, query, limit }: ToolCallInfo['args']): string {
  const filters = Object.entries({ team, project, assignee, status }).flatMap(([name, value]) =>
    typeof value === 'string' ? [`${name}: ${value}`] : [],
  );
  if (firstText(query)) filters.push(`"${query}"`);
  if (typeof limit === 'number') filters.push(`limit ${limit}`);
  return filters.join(', ') || 'all issues';
}
