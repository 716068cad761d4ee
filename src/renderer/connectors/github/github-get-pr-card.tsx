import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { GithubLogo } from '../../brands/github-logo';
import { CardScrollRegion } from '../card/card-scroll-region';
import { ConnectorDetailCard } from '../card/connector-detail-card';
import { mcpReportedError } from '../reported-error';
import { parsePRDetail, prHeader } from './github-calls';
import { PRSummary } from './pr-summary';

interface GitHubGetPRCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

export function GitHubGetPRCard({ tc, collapsed }: GitHubGetPRCardProps) {
  const pr = parsePRDetail(tc);
  const reported = mcpReportedError(tc);
  return (
    <ConnectorDetailCard
      tc={tc}
      collapsed={collapsed}
      icon={<GithubLogo size={14} />}
      header={prHeader(tc)}
      loadingLabel="Querying GitHub…"
      errorFallback="GitHub request failed."
      errorOverride={reported !== null}
      errorMessage={reported}
    >
      {pr && (
        <CardScrollRegion className="max-h-60">
          <PRSummary pr={pr} />
        </CardScrollRegion>
      )}
    </ConnectorDetailCard>
  );
}
