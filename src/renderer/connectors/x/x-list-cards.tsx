import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { anyRunning } from '@vorn/client-core/feed/tool-call-state';
import { memo, type ReactNode } from 'react';
import { XLogo } from '../../brands/x-logo';
import { webLinkProps } from '../../references/open-reference';
import { asText } from '../../references/outside-record';
import { callArgs, callToolName } from '../../tools/connector-calls';
import { ConnectorListCard } from '../card/connector-card';
import { dedupeById } from '../dedupe-by-id';
import { EngagementRow } from './engagement-row';
import { AuthorLine, TweetAvatar } from './tweet-author';
import { hasAttachment } from './tweet-body';
import { TweetText } from './tweet-text';
import { parseTweetList, parseUserList, type XTweet, type XUser } from './x-answers';
import { isCallError, parseXError, REQUEST_FAILED, xErrorMessage } from './x-errors';
import { profileUrl, tweetUrl } from './x-links';
import { FollowButton, NameAndHandle } from './x-profile-card';

interface XListTweetsCardProps {
  tcs: readonly ToolCallInfo[];
  collapsed: boolean;
}

export function XListTweetsCard({ tcs, collapsed }: XListTweetsCardProps) {
  const lists = tcs.map(parseTweetList).filter((list) => list !== null);
  const tweets = dedupeById(lists.flatMap((list) => list.tweets));
  return (
    <XListCard
      tcs={tcs}
      collapsed={collapsed}
      noun="tweet"
      rows={tweets.map((tweet) => <TweetListRow key={tweet.id} tweet={tweet} />)}
      hasMore={lists.some(({ hasMore }) => hasMore)}
    />
  );
}

/** Only the beginning of a tweet is drawn. Its three lines have room for less than this. */
const SHOWN_TWEET_CHARS = 1000;

const TweetListRow = memo(function TweetListRow({ tweet }: { tweet: XTweet }) {
  const { id, text, author, createdAt, metrics } = tweet;
  const url = tweetUrl(author, id);
  return (
    <div
      {...webLinkProps(url)}
      className="text-normal hover:bg-surface-hover duration-hover flex cursor-pointer gap-2.5 px-3 py-2 transition-colors"
    >
      <TweetAvatar name={author?.name ?? '?'} profileImageUrl={author?.profileImageUrl} />
      <div className="min-w-0 flex-1">
        <AuthorLine author={author} createdAt={createdAt} />
        <TweetText
          text={text}
          stripTrailingLink={hasAttachment(tweet)}
          maxChars={SHOWN_TWEET_CHARS}
          className="text-primary line-clamp-3"
        />
        {metrics && <EngagementRow metrics={metrics} tweetId={id} tweetUrl={url} compact />}
      </div>
    </div>
  );
});

interface XUserListCardProps {
  tcs: readonly ToolCallInfo[];
  collapsed: boolean;
}

export function XUserListCard({ tcs, collapsed }: XUserListCardProps) {
  const lists = tcs.map(parseUserList).filter((list) => list !== null);
  const users = dedupeById(lists.flatMap((list) => list.users));
  return (
    <XListCard
      tcs={tcs}
      collapsed={collapsed}
      noun="user"
      rows={users.map((user) => <UserListRow key={user.id} user={user} />)}
      hasMore={lists.some(({ hasMore }) => hasMore)}
    />
  );
}

/** Only the beginning of a description is drawn. Its two lines have room for less than this. */
const SHOWN_DESCRIPTION_CHARS = 700;

const UserListRow = memo(function UserListRow({ user }: { user: XUser }) {
  const engagement = engagementLabel(user.engagement);
  return (
    <div
      {...webLinkProps(profileUrl(user.username))}
      className="text-normal hover:bg-surface-hover duration-hover flex cursor-pointer gap-2.5 px-3 py-2 transition-colors"
    >
      <TweetAvatar name={user.name} profileImageUrl={user.profileImageUrl} />
      <div className="min-w-0 flex-1">
        <div className="flex items-center justify-between gap-4">
          <NameAndHandle user={user} />
          <FollowButton user={user} isPill />
        </div>
        {engagement && <p className="text-small text-faint pt-0.5 capitalize">{engagement}</p>}
        {user.description && (
          <TweetText
            text={user.description}
            maxChars={SHOWN_DESCRIPTION_CHARS}
            className="text-primary line-clamp-2 pt-0.5"
          />
        )}
      </div>
    </div>
  );
});

const ENGAGEMENT_ORDER = ['retweeted', 'quoted', 'liked'];

/** Returns a text like "retweeted · liked"; null for somebody who did neither. */
export function engagementLabel(engagement: readonly string[] = []): string | null {
  const place = (kind: string) => ENGAGEMENT_ORDER.indexOf(kind);
  return engagement.toSorted((a, b) => place(a) - place(b)).join(' · ') || null;
}

interface XListCardProps {
  tcs: readonly ToolCallInfo[];
  collapsed: boolean;
  noun: 'tweet' | 'user';
  /** The rows of all calls together. */
  rows: readonly ReactNode[];
  /** Whether X has more than it sent. */
  hasMore: boolean;
}

/** The card of calls that list tweets or people. */
function XListCard({ tcs, collapsed, noun, rows, hasMore }: XListCardProps) {
  const error = tcs.map(parseXError).find((found) => found !== null);
  return (
    <ConnectorListCard
      tcs={tcs}
      collapsed={collapsed}
      icon={<XLogo size={13} />}
      header={listHeader(tcs, noun, rows.length, hasMore)}
      loadingLabel="Querying X…"
      errorFallback={REQUEST_FAILED}
      emptyMessage={`No ${noun}s.`}
      rows={rows}
      rowPx={noun === 'tweet' ? 74 : 62}
      errorOverride={error !== undefined}
      errorMessage={error && xErrorMessage(error)}
    />
  );
}

/** Returns the header for calls that list tweets or people. */
export function listHeader(
  tcs: readonly ToolCallInfo[],
  noun: 'tweet' | 'user',
  count: number,
  hasMore: boolean,
): string {
  const [only] = tcs.length === 1 ? tcs : [];
  const queries = `${tcs.length} queries`;
  if (anyRunning(tcs)) return `Loading ${only ? describeCall(only, noun) : `${noun}s (${queries})`}`;
  if (tcs.every(isCallError)) return noun === 'tweet' ? 'Tweets failed' : 'Users failed';
  return `${count}${hasMore ? '+' : ''} ${noun}${count === 1 ? '' : 's'} (${only ? describeCall(only, noun) : queries})`;
}

/** Returns what a call lists, like "search: tides". */
function describeCall(tc: ToolCallInfo, noun: string): string {
  const { query, user } = callArgs(tc);
  const name = asText(user)?.replace(/^@/, '');
  switch (callToolName(tc)) {
    case 'mcp_x_search_tweets':
      return asText(query) ? `search: ${query}` : 'search';
    case 'mcp_x_get_user_timeline':
      return name ? `@${name}'s posts` : 'user posts';
    case 'mcp_x_get_my_timeline':
      return 'your timeline';
    case 'mcp_x_get_my_notifications':
      return 'your mentions';
    case 'mcp_x_get_my_followers':
      return 'your followers';
    case 'mcp_x_get_user_following':
      return name ? `@${name} follows` : 'following';
    case 'mcp_x_get_tweet_engagers':
      return 'engagers';
    default:
      return `${noun}s`;
  }
}
