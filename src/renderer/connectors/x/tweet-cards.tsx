/*
 * Turns calls of X's tools into cards for a tweet that was read, a tweet that was posted, or a
 * posted thread. The call is the only source: tweets, errors and headers are parsed from it again
 * at each render, and no state is kept here. Single tweets go through XCardFrame, which is given
 * the texts for its states, while ThreadCard chooses between rows, loading, error and empty by
 * itself. Both draw their tweets with TweetBody.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { counted } from '@vorn/client-core/text/counted';
import { XLogo } from '../../brands/x-logo';
import { LoadingRow, useHeldLoading } from '../../components/ui/motion/loading';
import { asText } from '../../references/outside-record';
import { callArgs } from '../../tools/connector-calls';
import { CardScrollRegion, CollapsibleCard, EmptyRow, ToolErrorBody } from '../card/connector-card';
import { GrowingRows } from '../card/growing-rows';
import { TweetBody } from './tweet-body';
import { parseTweetDetail, parseTweetList, postToolName, type XTweet } from './x-answers';
import { XCardFrame } from './x-card-frame';
import { isCallError, parseXError, xErrorMessage } from './x-errors';

interface XCallCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

/** One tweet, which the agent has read or written. */
export function XGetTweetCard({ tc, collapsed, posted = false }: XCallCardProps & { posted?: boolean }) {
  const tweet = parseTweetDetail(tc);
  return (
    <XCardFrame
      tc={tc}
      collapsed={collapsed}
      header={tweetHeader(tc, posted)}
      loadingLabel={posted ? 'Posting…' : undefined}
      emptyMessage={
        posted
          ? 'Posted, but X returned no tweet to display.'
          : 'Tweet unavailable — it may be deleted, protected, or removed.'
      }
    >
      {tweet && <TweetEmbed tweet={tweet} />}
    </XCardFrame>
  );
}

/** A tweet, below the one that it answers. */
const TweetEmbed = ({ tweet }: { tweet: XTweet }) => (
  <CardScrollRegion className="max-h-50 p-3">
    {tweet.repliedTo && <TweetBody tweet={tweet.repliedTo} inThread threadConnector compact />}
    <TweetBody tweet={tweet} hideHandle={tweet.repliedTo !== undefined} />
  </CardScrollRegion>
);

/**
 * Any tool name other than "post_tweet" is treated as a thread, so a new posting tool would land
 * there too.
 */
export const XPostTweetCard = ({ tc, collapsed }: XCallCardProps) =>
  postToolName(tc) === 'post_tweet' ? (
    <XGetTweetCard tc={tc} collapsed={collapsed} posted />
  ) : (
    <ThreadCard tc={tc} collapsed={collapsed} />
  );

/** Tweets that the agent has written as a thread. */
function ThreadCard({ tc, collapsed }: XCallCardProps) {
  // An answer that can't be parsed counts as no tweets, and the body then falls through to the
  // other states.
  const tweets = parseTweetList(tc)?.tweets ?? [];
  const error = parseXError(tc);
  const hasFailed = isCallError(tc);
  // The hook stands before the `&&`, so it runs at each render, as React demands. A failure ends
  // the loading state at once, whatever the hook still returns.
  const isLoading = useHeldLoading(isToolRunning(tc)) && !hasFailed;
  const body = () => {
    // The order matters. Tweets come first, so those that can be read stay visible even if the
    // call is running or has failed; header and error mark still tell of the failure. The empty
    // message is last, since it claims that the posting worked.
    if (tweets.length > 0)
      return (
        <GrowingRows
          rowPx={160}
          step={5}
          rows={tweets.map((tweet, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a thread has its order, and nothing keeps an id from coming twice
            <div key={index} className={`border-line-faint p-3 ${index > 0 ? 'border-t' : ''}`}>
              <TweetBody tweet={tweet} />
            </div>
          ))}
        />
      );
    if (isLoading) return <LoadingRow label="Posting…" />;
    // A recognised error gets its own message; otherwise the raw result is passed on.
    if (hasFailed) return <ToolErrorBody result={error ? xErrorMessage(error) : tc.result} fallback="Post failed." />;
    return <EmptyRow label="Posted, but X returned no tweets to display." />;
  };
  return (
    <div className="max-w-conversation">
      <CollapsibleCard
        icon={<XLogo size={13} />}
        header={threadHeader(tc)}
        body={<CardScrollRegion className="max-h-70">{body()}</CardScrollRegion>}
        isError={hasFailed}
        collapsed={collapsed}
      />
    </div>
  );
}

export function tweetHeader(tc: ToolCallInfo, posted: boolean): string {
  if (isCallError(tc)) return posted ? 'Post failed' : 'Tweet failed';
  if (posted) return isToolRunning(tc) ? 'Posting tweet' : 'Posted tweet';
  const author = parseTweetDetail(tc)?.author;
  const id = asText(callArgs(tc).tweet_id);
  return `${isToolRunning(tc) ? 'Loading' : 'Loaded'} ${author ? `@${author.username}'s tweet` : id ? `tweet ${id}` : 'tweet'}`;
}

export function threadHeader(tc: ToolCallInfo): string {
  if (isCallError(tc)) return 'Thread failed';
  if (isToolRunning(tc)) return 'Posting thread';
  // Counts the same parsed list that the body draws; an answer that can't be read counts as 0.
  return `Posted thread (${counted(parseTweetList(tc)?.tweets.length ?? 0, 'tweet')})`;
}
