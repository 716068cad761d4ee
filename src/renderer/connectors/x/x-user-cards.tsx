import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { Calendar } from 'lucide-react';
import { memo } from 'react';
import { Button } from '../../components/ui/controls/button';
import { openUrl } from '../../components/ui/open-url';
import { webLinkProps } from '../../references/open-reference';
import { CardScrollRegion } from '../card/card-scroll-region';
import { dedupeById } from '../dedupe-by-id';
import { AuthorName, TweetAvatar, UserHandle } from './tweet-author';
import { TweetText } from './tweet-body';
import { engagementLabel, formatCount, joinedDate } from './tweet-format';
import { parseUserDetail, parseUserList, profileToolName, type XUser } from './x-answers';
import { XDetailCard } from './x-detail-card';
import { isCallError } from './x-errors';
import { followUrl, profileUrl } from './x-links';
import { XListCard } from './x-list-card';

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
const SHOWN_CHARS = 700;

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
          <TweetText text={user.description} maxChars={SHOWN_CHARS} className="text-primary line-clamp-2 pt-0.5" />
        )}
      </div>
    </div>
  );
});

interface XUserProfileCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

export function XUserProfileCard({ tc, collapsed }: XUserProfileCardProps) {
  const user = parseUserDetail(tc);
  return (
    <XDetailCard
      tc={tc}
      collapsed={collapsed}
      header={profileHeader(tc)}
      emptyMessage="Profile unavailable — the account may not exist, be suspended, or be protected."
    >
      {user && <ProfileBody user={user} isMe={profileToolName(tc) === 'get_me'} />}
    </XDetailCard>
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

const NameAndHandle = ({ user, className = '' }: { user: XUser; className?: string }) => (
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
function FollowButton({ user, isPill = false }: FollowButtonProps) {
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
