import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { memo } from 'react';
import { columnsOf, type IssueColumns, IssueRow } from '../../references/issue-cards';
import { readLinearIssue } from '../../references/linear-issue';
import { ConnectorListCard } from '../card/connector-list-card';
import { issueListHeader, listedIssues } from './linear-calls';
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
