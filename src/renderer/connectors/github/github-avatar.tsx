import { Avatar } from '../../references/people';

interface GitHubAvatarProps {
  login: string | null;
  /** The picture's address. Without one, GitHub is asked for the picture of `login`. */
  src?: string | null;
  /** Pixels. */
  size?: number;
}

export function GitHubAvatar({ login, src, size = 20 }: GitHubAvatarProps) {
  return <Avatar name={login ?? ''} size={size} picture={src || (login && pictureOf(login, size))} />;
}

const pictureOf = (login: string, size: number) =>
  `${__GITHUB_AVATARS__}/${encodeURIComponent(login.replace(/\[bot\]$/, '').toWellFormed())}?s=${2 * size}`;
