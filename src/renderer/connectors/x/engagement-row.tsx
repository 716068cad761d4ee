/*
 * Draws the row of counts and buttons below a tweet. The metrics come in as X names them; each
 * count is shortened for display and paired with an address, which a click opens outside the app.
 * Reposts and likes have addresses of their own for the act, while the other controls lead to the
 * tweet itself. The compact form shows views in place of the bookmark count and keeps bookmarking
 * as a button without a number.
 */
import { Bookmark, Heart, type LucideIcon, MessageCircle, Repeat2, Share } from 'lucide-react';
import { openUrl } from '../../components/ui/open-url';
import { formatCount } from './tweet-counts-and-times';
import { ViewsIcon } from './views-icon';
import type { XMetrics } from './x-answers';
import { intentLike, intentRetweet } from './x-links';

interface EngagementRowProps {
  metrics: XMetrics;
  tweetId: string;
  tweetUrl: string;
  compact?: boolean;
}

/** How often people did something with a tweet. Each count opens the page where the user can do the same. */
export function EngagementRow({ metrics, tweetId, tweetUrl, compact = false }: EngagementRowProps) {
  // Reposts and quotes are added up, so both need a number: with one left undefined, the sum would
  // be NaN. 1000 reposts and 500 quotes read "1.5K". The other counts may stay undefined, as Stat
  // handles that.
  const { reply_count, retweet_count = 0, quote_count = 0, like_count, bookmark_count, impression_count } = metrics;
  const size = compact ? 14 : 20;
  return (
    <div
      className={`text-dim flex justify-between ${compact ? 'text-small pt-1.5' : 'border-line-faint text-normal mt-3 border-t pt-2.5'}`}
    >
      <Stat icon={MessageCircle} size={size} does="Reply" value={reply_count} href={tweetUrl} />
      <Stat
        icon={Repeat2}
        size={size}
        does="Repost"
        value={retweet_count + quote_count}
        href={intentRetweet(tweetId)}
      />
      <Stat icon={Heart} size={size} does="Like" value={like_count} href={intentLike(tweetId)} />
      {compact ? (
        <>
          <Stat icon={ViewsIcon} size={size} does="View" value={impression_count} href={tweetUrl} />
          <span className="flex items-center gap-3">
            <Action icon={Bookmark} size={size} label="Bookmark on X" href={tweetUrl} />
            <Action icon={Share} size={size} label="Open on X" href={tweetUrl} />
          </span>
        </>
      ) : (
        <>
          <Stat icon={Bookmark} size={size} does="Bookmark" value={bookmark_count} href={tweetUrl} />
          <Action icon={Share} size={size} label="Open on X" href={tweetUrl} />
        </>
      )}
    </div>
  );
}

interface ControlProps {
  icon: LucideIcon | typeof ViewsIcon;
  size: number;
  href: string;
}

interface StatProps extends ControlProps {
  value: number | undefined;
  /** What a click is for. */
  does: string;
}

/**
 * A missing or negative count comes back from formatCount as an empty text and is shown as "0".
 * The number stays the button's name, and the description adds what a click is for.
 */
const Stat = ({ icon: Icon, size, value, does, href }: StatProps) => (
  <button
    type="button"
    aria-description={`${does} on X`}
    onClick={() => openUrl(href)}
    className="hover:text-highlight duration-hover flex items-center gap-1.5 tabular-nums transition-colors"
  >
    <Icon size={size} aria-hidden="true" />
    {formatCount(value) || '0'}
  </button>
);

/**
 * There is no visible text here and the icon is hidden from screen readers, so the label is the
 * button's only name.
 */
const Action = ({ icon: Icon, size, label, href }: ControlProps & { label: string }) => (
  <button
    type="button"
    aria-label={label}
    onClick={() => openUrl(href)}
    className="hover:text-highlight duration-hover transition-colors"
  >
    <Icon size={size} aria-hidden="true" />
  </button>
);
