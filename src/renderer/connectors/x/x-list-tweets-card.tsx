import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { memo } from 'react';
import { webLinkProps } from '../../references/open-reference';
import { dedupeById } from '../dedupe-by-id';
import { EngagementRow } from './engagement-row';
import { AuthorLine, TweetAvatar } from './tweet-author';
import { hasAttachment, TweetText } from './tweet-body';
import { parseTweetList, type XTweet } from './x-answers';
import { tweetUrl } from './x-links';
import { XListCard } from './x-list-card';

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
const SHOWN_CHARS = 1000;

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
          maxChars={SHOWN_CHARS}
          className="text-primary line-clamp-3"
        />
        {metrics && <EngagementRow metrics={metrics} tweetId={id} tweetUrl={url} compact />}
      </div>
    </div>
  );
});
