import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { GithubLogo } from '../../brands/github-logo';
import { callArgs } from '../../tools/connector-calls';
import { CardScrollRegion } from '../card/card-scroll-region';
import { ConnectorDetailCard } from '../card/connector-detail-card';
import { mcpReportedError } from '../reported-error';
import { hasFailed, parsePRDetail } from './github-calls';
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

export function prHeader(call: ToolCallInfo): string {
  if (hasFailed(call)) return 'Load PR failed';
  const number = parsePRDetail(call)?.number ?? callArgs(call).pullNumber;
  return `${isToolRunning(call) ? 'Loading' : 'Loaded'} ${typeof number === 'number' ? `PR #${number}` : 'pull request'}`;
}
