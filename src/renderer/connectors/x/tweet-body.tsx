/*
 * Draws one tweet with its author, text, pictures, quoted tweet, time and counts. TweetBody picks
 * the heading and the layout, and TweetContent draws what follows in both layouts. A quoted tweet
 * gets a smaller card of its own, without counts. Links and names that the surrounding view
 * already shows are cut from the text, so the flags given here must match what is really drawn
 * around the tweet.
 */
import { webLinkProps } from '../../references/open-reference';
import { EngagementRow } from './engagement-row';
import { AuthorLine, AuthorName, TweetAvatar, UserHandle } from './tweet-author';
import { absoluteTweetTime, formatCount } from './tweet-counts-and-times';
import { TweetMedia } from './tweet-media';
import { TweetText } from './tweet-text';
import type { XQuotedTweet, XTweet } from './x-answers';
import { tweetUrl } from './x-links';

interface TweetBodyProps {
  tweet: XTweet;
  /** Whether the avatar stands in a column of its own. */
  inThread?: boolean;
  /** Whether a line leads from the avatar to the next tweet. */
  threadConnector?: boolean;
  /**
   * Puts name, handle and age on one line, uses smaller text, and leaves out the line with the
   * full time and the views.
   */
  compact?: boolean;
  /** Leaves out the author's handle, and whom the tweet answers: the tweet above shows that. */
  hideHandle?: boolean;
}

export function TweetBody({
  tweet,
  inThread = false,
  threadConnector = false,
  compact = false,
  hideHandle = false,
}: TweetBodyProps) {
  const { author } = tweet;
  const avatar = <TweetAvatar name={author?.name ?? '?'} profileImageUrl={author?.profileImageUrl} />;
  // The compact heading holds the age, which is why TweetContent drops the full time in that form.
  // Here `hideHandle` acts on the tall heading only; the compact one shows the handle whenever the
  // author is known.
  const heading = compact ? (
    <AuthorLine author={author} createdAt={tweet.createdAt} />
  ) : (
    <div className="flex min-w-0 flex-col items-start">
      <AuthorName author={author} />
      {author && !hideHandle && <UserHandle username={author.username} className="max-w-full" />}
    </div>
  );
  const content = <TweetContent tweet={tweet} compact={compact} hideHandle={hideHandle} />;
  if (!inThread)
    return (
      <div className="text-normal">
        <div className="flex items-center gap-2.5">
          {avatar}
          {heading}
        </div>
        {content}
      </div>
    );
  // The avatar's column is as tall as the text beside it, and the connector fills what the avatar
  // leaves free. The space below belongs to the text column, not to the whole row, so the line
  // runs through it down to the next tweet.
  return (
    <div className="text-normal flex gap-2.5">
      <div className="flex flex-col items-center gap-1">
        {avatar}
        {threadConnector && <span className="bg-line w-0.5 flex-1 rounded-full" />}
      </div>
      <div className={`min-w-0 flex-1 ${threadConnector ? 'pb-3' : ''}`}>
        {heading}
        {content}
      </div>
    </div>
  );
}

function TweetContent({ tweet, compact, hideHandle }: { tweet: XTweet; compact: boolean; hideHandle: boolean }) {
  const { id, text, author, media, quoted, metrics, createdAt } = tweet;
  const time = absoluteTweetTime(createdAt);
  // Empty for a missing count, but "0" for zero. As a text, "0" counts as true, so a tweet with no
  // views still reads "0 Views".
  const views = formatCount(metrics?.impression_count);
  return (
    <>
      <TweetText
        text={text}
        stripTrailingLink={hasAttachment(tweet)}
        stripLeadingMentions={hideHandle}
        className={compact ? 'text-primary' : 'text-medium text-highlight pt-2'}
      />
      {media && (
        <div className="pt-2.5">
          <TweetMedia media={media} />
        </div>
      )}
      {quoted && <QuotedTweetCard quoted={quoted} />}
      {!compact && (time || views) && (
        <p className="text-faint pt-2.5 tabular-nums">
          {time}
          {time && views && ' · '}
          {views && (
            <>
              <b className="text-highlight font-semibold">{views}</b> Views
            </>
          )}
        </p>
      )}
      {metrics && <EngagementRow metrics={metrics} tweetId={id} tweetUrl={tweetUrl(author, id)} compact={compact} />}
    </>
  );
}

/** Whether the tweet has an attachment. Its text then ends with a link to that. */
export const hasAttachment = ({ media, quoted }: XTweet) => media !== undefined || quoted !== undefined;

/**
 * The whole card is a link to the quoted tweet. Pictures end the card and reach its edges, so the
 * bottom padding is there only without them. The last link of the text is likewise cut only when
 * there are pictures.
 */
function QuotedTweetCard({ quoted }: { quoted: XQuotedTweet }) {
  const { id, text, author, media, createdAt } = quoted;
  return (
    <div
      {...webLinkProps(tweetUrl(author, id))}
      className={`border-line-faint rounded-card hover:bg-surface-hover duration-hover max-w-measure mt-2.5 cursor-pointer border pt-2.5 transition-colors ${media ? '' : 'pb-2.5'}`}
    >
      <div className="flex items-center gap-1.5 px-3">
        <TweetAvatar name={author?.name ?? '?'} profileImageUrl={author?.profileImageUrl} px={20} />
        <AuthorLine author={author} createdAt={createdAt} />
      </div>
      <TweetText text={text} stripTrailingLink={media !== undefined} className="text-primary px-3 pt-1" />
      {media && (
        <div className="pt-2.5">
          <TweetMedia media={media} fullWidth />
        </div>
      )}
    </div>
  );
}
