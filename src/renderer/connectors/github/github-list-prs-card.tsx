import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { GithubLogo } from '../../brands/github-logo';
import { PRRow } from '../../references/pull-request-cards';
import { ConnectorListCard } from '../card/connector-list-card';
import { listedPRs, prListError, prListHeader } from './github-calls';

interface GitHubListPRsCardProps {
  tcs: readonly ToolCallInfo[];
  collapsed: boolean;
}

export function GitHubListPRsCard({ tcs, collapsed }: GitHubListPRsCardProps) {
  const prs = listedPRs(tcs);
  const reported = prListError(tcs);
  return (
    <ConnectorListCard
      tcs={tcs}
      collapsed={collapsed}
      icon={<GithubLogo size={14} />}
      header={prListHeader(tcs, prs)}
      loadingLabel="Querying GitHub…"
      errorFallback="GitHub request failed."
      emptyMessage="No matching pull requests."
      rows={prs.map((pr) => <PRRow key={pr.id} pr={pr} />)}
      errorOverride={reported !== null}
      errorMessage={reported}
    />
  );
}
