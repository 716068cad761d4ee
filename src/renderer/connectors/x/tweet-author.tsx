/*
 * Draws the parts that tell who wrote a tweet: picture, name with badge, handle and age.
 * AuthorLine joins name, handle and age for narrow places, while callers may also use the parts
 * alone. An author may be missing from an answer: the name then reads "Unknown" and the handle is
 * left out.
 */
import { BadgeCheck } from 'lucide-react';
import { OutsideLink } from '../../references/outside-link';
import { PersonPicture } from '../person-picture';
import { relativeTweetTime } from './tweet-counts-and-times';
import type { XAuthor } from './x-answers';
import { profileUrl } from './x-links';

const AVATAR_PX = 34;

interface TweetAvatarProps {
  name: string;
  profileImageUrl?: string;
  px?: number;
}

/**
 * Without an address, the value passes through as it is. With one, "ada_normal.jpg?v=2" becomes
 * "ada_400x400.jpg"; an address without "_normal" before its ending stays unchanged.
 */
export const TweetAvatar = ({ name, profileImageUrl, px = AVATAR_PX }: TweetAvatarProps) => (
  <PersonPicture
    name={name}
    url={profileImageUrl && upgradeAvatarUrl(profileImageUrl)}
    px={px}
    className="rounded-full"
  />
);

/** Returns the address of a larger picture. X's answers name the one with 48 pixels. */
const upgradeAvatarUrl = (url: string) => url.replace(/_normal(\.[a-z]+)(?:\?.*)?$/is, '_400x400$1');

export const AuthorName = ({ author }: { author: XAuthor | undefined }) => (
  <span className="text-highlight flex max-w-full min-w-0 items-center gap-1 font-semibold">
    <span className="truncate">{author?.name ?? 'Unknown'}</span>
    {author?.verified && <VerifiedBadge type={author.verifiedType} />}
  </span>
);

const VerifiedBadge = ({ type }: { type?: string }) => (
  <BadgeCheck
    size={16}
    role="img"
    aria-label="Verified"
    className={`text-popover-bg shrink-0 ${BADGE_FILLS.get(type) ?? 'fill-x-accent'}`}
  />
);

/**
 * The key type includes undefined so that a missing type can be looked up directly. Types not
 * listed here get the accent colour.
 */
const BADGE_FILLS: ReadonlyMap<string | undefined, string> = new Map([
  ['business', 'fill-warning'],
  ['government', 'fill-dim'],
]);

export const UserHandle = ({ username, className = '' }: { username: string; className?: string }) => (
  <OutsideLink url={profileUrl(username)} className={`text-faint truncate ${className}`}>
    @{username}
  </OutsideLink>
);

/** Who wrote something and how long ago, on one line. */
export function AuthorLine({ author, createdAt }: { author: XAuthor | undefined; createdAt: string | undefined }) {
  // Measured at the time of rendering. An invalid or missing time gives an empty text, and the dot
  // is then left out with it.
  const age = relativeTweetTime(createdAt);
  return (
    <div className="text-faint flex min-w-0 gap-1.5">
      <AuthorName author={author} />
      {author && <UserHandle username={author.username} />}
      {age && <span className="shrink-0">· {age}</span>}
    </div>
  );
}
