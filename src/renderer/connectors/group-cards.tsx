/*
 * Finds the card that draws a group of tool calls, by the id of the rule that grouped them. Some
 * cards take the whole run and others a single call; ofRun and ofCall wrap both kinds into one
 * signature, so that whoever looks up a card can call it without knowing its kind. An id without
 * an entry gives undefined, which the caller has to handle.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { ComponentType, ReactNode } from 'react';
import { GitHubGetPRCard } from './github/github-get-pr-card';
import { GitHubListPRsCard } from './github/github-list-prs-card';
import { LinearGetIssueCard } from './linear/linear-get-issue-card';
import { LinearListIssuesCard } from './linear/linear-list-issues-card';
import { SlackMessageSegmentCard } from './slack/slack-messages-card';
import { SlackUserProfileCard } from './slack/slack-profile-card';
import { SlackSearchResultsCard } from './slack/slack-search-card';
import { XGetTweetCard, XPostTweetCard } from './x/tweet-cards';
import { XListTweetsCard, XUserListCard } from './x/x-list-cards';
import { XUserProfileCard } from './x/x-profile-card';

type GroupCard = (tcs: readonly ToolCallInfo[], collapsed: boolean) => ReactNode;

/**
 * Passes on the whole run, even an empty one, so the card itself decides what to show then.
 */
const ofRun =
  (Card: ComponentType<{ tcs: readonly ToolCallInfo[]; collapsed: boolean }>): GroupCard =>
  (tcs, collapsed) => <Card tcs={tcs} collapsed={collapsed} />;

/**
 * Draws the first call and ignores the rest. For an empty run, tc is undefined and nothing is
 * rendered.
 */
const ofCall =
  (Card: ComponentType<{ tc: ToolCallInfo; collapsed: boolean }>): GroupCard =>
  ([tc], collapsed) =>
    tc && <Card tc={tc} collapsed={collapsed} />;

/** The cards for answers of connected services, by the id of the rule that groups the calls. */
export const GROUP_CARDS: ReadonlyMap<string, GroupCard> = new Map([
  ['linear-list', ofRun(LinearListIssuesCard)],
  ['linear-get', ofCall(LinearGetIssueCard)],
  ['github-prs', ofRun(GitHubListPRsCard)],
  ['github-pr', ofCall(GitHubGetPRCard)],
  ['x-get', ofCall(XGetTweetCard)],
  ['x-profile', ofCall(XUserProfileCard)],
  ['x-post', ofCall(XPostTweetCard)],
  ['x-list', ofRun(XListTweetsCard)],
  ['x-users', ofRun(XUserListCard)],
  ['slack-profile', ofCall(SlackUserProfileCard)],
  ['slack-search', ofCall(SlackSearchResultsCard)],
  ['slack-messages', ofCall(SlackMessageSegmentCard)],
]);
