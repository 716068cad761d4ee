/*
 * Draws the card of a call that reads one pull request. The call's result is parsed into a
 * `PRDetail`, which fills a scrolling summary, while the header and the reported error are worked
 * out from the same call and handed to `ConnectorDetailCard`. `PRSummary` also serves the side
 * panel, where it gives way to the full page.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { GithubLogo } from '../../brands/github-logo';
import { OutsideLink } from '../../references/outside-link';
import { prStateKind } from '../../references/pull-request';
import { prBodySnippet } from '../../references/pull-request-snippet';
import { relativeAgo } from '../../references/reference-times';
import { callArgs } from '../../tools/connector-calls';
import { CardScrollRegion, ConnectorDetailCard } from '../card/connector-card';
import { mcpReportedError } from '../reported-error';
import { hasFailed, type PRDetail, parsePRDetail } from './github-answers';
import { PRPage } from './pr-page';
import { BranchPill, DiffBit, StatePill, StatsStrip } from './pr-state-and-numbers';

interface GitHubGetPRCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

export function GitHubGetPRCard({ tc, collapsed }: GitHubGetPRCardProps) {
  // Null as long as there is no usable answer, in which case the card gets no content and shows
  // its header and its loading or error text.
  const pr = parsePRDetail(tc);
  // Such an error stands in the text of the result, apart from the call's own error state, so the
  // card has to be told of it through `errorOverride`.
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

interface PRSummaryProps {
  pr: PRDetail;
  /** In a card, or as a page of the side panel. */
  variant?: 'card' | 'panel';
}

export const PRSummary = ({ pr, variant = 'card' }: PRSummaryProps) =>
  variant === 'panel' ? <PRPage pr={pr} /> : <ShortPR pr={pr} />;

function ShortPR({ pr }: { pr: PRDetail }) {
  const { title, url, author, activity, body, base, head } = pr;
  // Without a time the verb is left out too, and the line is just the author. With neither author
  // nor time it is empty.
  const ago = relativeAgo(activity.at);
  const snippet = prBodySnippet(body);
  return (
    <div className="py-3 pr-3 pl-9">
      <OutsideLink url={url} className="text-medium text-highlight block truncate font-medium">
        {title}
      </OutsideLink>
      <p className="text-small text-dim flex flex-wrap items-center gap-2 pt-1.5">
        <StatePill kind={prStateKind(pr)} />
        <span className="truncate">{[author, ago && `${activity.verb} ${ago}`].filter(Boolean).join(' ')}</span>
      </p>
      {snippet && <p className="text-normal text-primary max-w-measure mt-2.5 line-clamp-4 wrap-anywhere">{snippet}</p>}
      <div className="flex flex-wrap gap-x-4 gap-y-1 not-empty:pt-3">
        <StatsStrip pr={pr} />
      </div>
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1 not-empty:pt-2.5">
        {base && <BranchPill name={base} />}
        {(base || head) && <span className="text-faint">←</span>}
        {head && <BranchPill name={head} />}
        <DiffBit pr={pr} />
      </div>
    </div>
  );
}

/**
 * Also called by tests without a card, so it parses the call itself instead of taking the parsed
 * pull request.
 */
export function prHeader(call: ToolCallInfo): string {
  // Has to come first: a failed call is no longer running and would otherwise be headed "Loaded".
  if (hasFailed(call)) return 'Load PR failed';
  // While the call runs there is no answer, so the number comes from the arguments: `pullNumber:
  // 7` gives "Loading PR #7".
  const number = parsePRDetail(call)?.number ?? callArgs(call).pullNumber;
  // Arguments are unchecked data. A missing number, or one written as text, gives "pull request"
  // instead.
  return `${isToolRunning(call) ? 'Loading' : 'Loaded'} ${typeof number === 'number' ? `PR #${number}` : 'pull request'}`;
}
