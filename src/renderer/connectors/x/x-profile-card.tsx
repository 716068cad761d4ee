import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { parseISO8601 } from '@vorn/client-core/text/dates';
import { Calendar } from 'lucide-react';
import { Button } from '../../components/ui/controls/button';
import { openUrl } from '../../components/ui/open-url';
import { CardScrollRegion } from '../card/connector-card';
import { AuthorName, TweetAvatar, UserHandle } from './tweet-author';
import { formatCount } from './tweet-counts-and-times';
import { TweetText } from './tweet-text';
import { parseUserDetail, profileToolName, type XUser } from './x-answers';
import { XCardFrame } from './x-card-frame';
import { isCallError } from './x-errors';
import { followUrl, profileUrl } from './x-links';

interface XUserProfileCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

export function XUserProfileCard({ tc, collapsed }: XUserProfileCardProps) {
  const user = parseUserDetail(tc);
  return (
    <XCardFrame
      tc={tc}
      collapsed={collapsed}
      header={profileHeader(tc)}
      emptyMessage="Profile unavailable — the account may not exist, be suspended, or be protected."
    >
      {user && <ProfileBody user={user} isMe={profileToolName(tc) === 'get_me'} />}
    </XCardFrame>
  );
}

function ProfileBody({ user, isMe }: { user: XUser; isMe: boolean }) {
  const joined = joinedDate(user.createdAt);
  return (
    <CardScrollRegion className="text-normal max-h-70 p-3">
      <div className="flex items-center gap-2.5">
        <TweetAvatar name={user.name} profileImageUrl={user.profileImageUrl} />
        <NameAndHandle user={user} className="text-large flex-1" />
        {!isMe && <FollowButton user={user} />}
      </div>
      {user.description && <TweetText text={user.description} className="text-primary pt-2" />}
      {joined && (
        <p className="text-faint flex items-center gap-1.5 pt-2">
          <Calendar size={14} aria-hidden="true" />
          Joined {joined}
        </p>
      )}
      <div className="text-faint flex flex-wrap gap-x-4 pt-2 tabular-nums empty:hidden">
        <Stat value={user.followingCount} label="Following" />
        <Stat value={user.followersCount} label="Followers" />
      </div>
    </CardScrollRegion>
  );
}

const Stat = ({ value, label }: { value: number | undefined; label: string }) =>
  value !== undefined && (
    <span>
      <b className="text-highlight font-semibold">{formatCount(value)}</b> {label}
    </span>
  );

export const NameAndHandle = ({ user, className = '' }: { user: XUser; className?: string }) => (
  <div className={`flex min-w-0 flex-col items-start ${className}`}>
    <AuthorName author={user} />
    <UserHandle username={user.username} className="text-normal max-w-full" />
  </div>
);

interface FollowButtonProps {
  user: XUser;
  /** Whether it stands in a list. Under the pointer, it then says "Unfollow" instead of "Following". */
  isPill?: boolean;
}

/** A button to the page on which the user can follow or unfollow somebody. */
export function FollowButton({ user, isPill = false }: FollowButtonProps) {
  const shape = isPill ? 'rounded-full! px-3!' : '';
  if (!user.isFollowing)
    return (
      <Button variant="primary" className={shape} onClick={() => openUrl(followUrl(user.username))}>
        {user.followsYou ? 'Follow back' : 'Follow'}
      </Button>
    );
  const openProfile = () => openUrl(profileUrl(user.username));
  if (!isPill) return <Button onClick={openProfile}>Following</Button>;
  return (
    <Button
      onClick={openProfile}
      className={`group/follow hover:border-error/40! hover:bg-error/5! hover:text-error-ink! ${shape}`}
    >
      <span className="group-hover/follow:invisible">Following</span>
      <span className="invisible absolute inset-x-0 group-hover/follow:visible">Unfollow</span>
    </Button>
  );
}

export function profileHeader(tc: ToolCallInfo): string {
  const isRunning = isToolRunning(tc);
  if (isCallError(tc)) return 'Profile failed';
  if (profileToolName(tc) === 'get_me') return isRunning ? 'Loading your profile' : 'Your profile';
  const user = parseUserDetail(tc);
  return `${isRunning ? 'Loading' : 'Loaded'} ${user ? `@${user.username}` : 'profile'}`;
}

/** Returns a month like "January 2024"; an empty text for an invalid time. */
export function joinedDate(iso: string | undefined): string {
  return parseISO8601(iso)?.toLocaleDateString('en-US', { month: 'long', year: 'numeric' }) ?? '';
}
