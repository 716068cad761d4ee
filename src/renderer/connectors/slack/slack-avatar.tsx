/*
 * Shows a person's picture with corners that depend on its size: a card's above 40 pixels, medium
 * ones up to 40.
 */
import { PersonPicture } from '../person-picture';

interface SlackAvatarProps {
  name: string;
  avatarUrl: string | null;
  px: number;
}

export const SlackAvatar = ({ name, avatarUrl, px }: SlackAvatarProps) => (
  <PersonPicture name={name} url={avatarUrl} px={px} className={px > 40 ? 'rounded-card' : 'rounded-medium'} />
);
