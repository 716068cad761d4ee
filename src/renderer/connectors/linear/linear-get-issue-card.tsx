import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { LinearLogo } from '../../brands/linear-logo';
import { CardScrollRegion } from '../card/card-scroll-region';
import { ConnectorDetailCard } from '../card/connector-detail-card';
import { IssueSummary } from './issue-summary';
import { issueHeader, parseIssueDetail } from './linear-calls';

interface LinearGetIssueCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

/** An issue that the agent has read, made or changed. */
export function LinearGetIssueCard({ tc, collapsed }: LinearGetIssueCardProps) {
  const issue = parseIssueDetail(tc);
  return (
    <ConnectorDetailCard tc={tc} collapsed={collapsed} header={issueHeader(tc)} {...LINEAR_CARD}>
      {issue && (
        <CardScrollRegion className="max-h-50">
          <IssueSummary issue={issue} />
        </CardScrollRegion>
      )}
    </ConnectorDetailCard>
  );
}

/** The icon and messages that all cards of Linear share. */
export const LINEAR_CARD = {
  icon: <LinearLogo size={14} className="relative bottom-px" />,
  loadingLabel: 'Querying Linear…',
  errorFallback: 'Linear request failed.',
};
