import { PersonPicture } from '../person-picture';

interface SlackAvatarProps {
  name: string;
  avatarUrl: string | null;
  px?: number;
}

/** The size of avatars beside messages, in pixels. */
const MESSAGE_PX = 32;

export const SlackAvatar = ({ name, avatarUrl, px = MESSAGE_PX }: SlackAvatarProps) => (
  <PersonPicture name={name} url={avatarUrl} px={px} className={px > 40 ? 'rounded-card' : 'rounded-medium'} />
);
