/*
 * Draws one card for a group of calls that list or search pull requests. The answers are merged
 * into one set of rows without duplicates, and the header sums up what was asked and what came of
 * it. An error is passed on just when the whole group has failed.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { anyRunning } from '@vorn/client-core/feed/tool-call-state';
import { counted } from '@vorn/client-core/text/counted';
import { GithubLogo } from '../../brands/github-logo';
import { PRRow } from '../../references/pull-request-cards';
import { callArgs, callToolName } from '../../tools/connector-calls';
import { firstText } from '../../tools/first-text';
import { ConnectorListCard } from '../card/connector-card';
import { hasFailed, listedPRs, prListError, SEARCH_TOOL } from './github-answers';

interface GitHubListPRsCardProps {
  tcs: readonly ToolCallInfo[];
  collapsed: boolean;
}

export function GitHubListPRsCard({ tcs, collapsed }: GitHubListPRsCardProps) {
  // Merged once here and handed to `prListHeader`, so that the count in the header and the rows
  // agree.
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

export function prListHeader(calls: readonly ToolCallInfo[], prs = listedPRs(calls)): string {
  // The second call decides the wording: a lone call is described by its arguments, several by
  // their number.
  const [first, second] = calls;
  const asked = first && !second ? describeCall(first) : `${calls.length} queries`;
  // Tested before failure, so a group with one failed and one running call still says that it is
  // loading.
  if (anyRunning(calls)) return second ? `Loading pull requests (${asked})` : `Loading ${asked}`;
  // Failed calls add no rows. One refused call and one that found a single pull request give "1 PR
  // (2 queries)".
  return calls.every(hasFailed) ? 'Load PRs failed' : `${counted(prs.length, 'PR')} (${asked})`;
}

function describeCall(call: ToolCallInfo): string {
  const { query, owner, repo } = callArgs(call);
  if (callToolName(call) === SEARCH_TOOL) return firstText(query) ? `search: ${query}` : 'search';
  // Both parts must be texts: owner "harbour" with the number 3 as `repo` gives "pull requests",
  // not half a name.
  return firstText(owner) && firstText(repo) ? `${owner}/${repo}` : 'pull requests';
}
