import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { ReactNode } from 'react';
import { GitHubGetPRCard } from './github/github-get-pr-card';
import { GitHubListPRsCard } from './github/github-list-prs-card';
import { LinearGetIssueCard } from './linear/linear-get-issue-card';
import { LinearListIssuesCard } from './linear/linear-list-issues-card';
import { SlackMessageSegmentCard } from './slack/slack-messages-card';
import { SlackUserProfileCard } from './slack/slack-profile-card';
import { SlackSearchResultsCard } from './slack/slack-search-card';
import { XGetTweetCard, XPostTweetCard } from './x/tweet-cards';
import { XListTweetsCard } from './x/x-list-tweets-card';
import { XUserListCard, XUserProfileCard } from './x/x-user-cards';

type GroupCard = (tcs: readonly ToolCallInfo[], collapsed: boolean) => ReactNode;

/** What connected services answered, by the id of the rule that groups the calls. */
export const GROUP_CARDS: ReadonlyMap<string, GroupCard> = new Map<string, GroupCard>([
  ['linear-list', (tcs, collapsed) => <LinearListIssuesCard tcs={tcs} collapsed={collapsed} />],
  ['linear-get', ([tc], collapsed) => tc && <LinearGetIssueCard tc={tc} collapsed={collapsed} />],
  ['github-prs', (tcs, collapsed) => <GitHubListPRsCard tcs={tcs} collapsed={collapsed} />],
  ['github-pr', ([tc], collapsed) => tc && <GitHubGetPRCard tc={tc} collapsed={collapsed} />],
  ['x-get', ([tc], collapsed) => tc && <XGetTweetCard tc={tc} collapsed={collapsed} />],
  ['x-profile', ([tc], collapsed) => tc && <XUserProfileCard tc={tc} collapsed={collapsed} />],
  ['x-post', ([tc], collapsed) => tc && <XPostTweetCard tc={tc} collapsed={collapsed} />],
  ['x-list', (tcs, collapsed) => <XListTweetsCard tcs={tcs} collapsed={collapsed} />],
  ['x-users', (tcs, collapsed) => <XUserListCard tcs={tcs} collapsed={collapsed} />],
  ['slack-profile', ([tc], collapsed) => tc && <SlackUserProfileCard tc={tc} collapsed={collapsed} />],
  ['slack-search', ([tc], collapsed) => tc && <SlackSearchResultsCard tc={tc} collapsed={collapsed} />],
  ['slack-messages', ([tc], collapsed) => tc && <SlackMessageSegmentCard tc={tc} collapsed={collapsed} />],
]);
