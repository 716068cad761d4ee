import { useState } from 'react';
import { useLinkImage } from '../../markdown/images/use-link-image';
import { nameInitials } from '../../references/people';

interface SlackAvatarProps {
  name: string;
  avatarUrl: string | null;
  px: number;
}

export function SlackAvatar({ name, avatarUrl, px }: SlackAvatarProps) {
  const image = useLinkImage(avatarUrl);
  const [broken, setBroken] = useState<string | null>(null);
  const corners = px > 40 ? 'rounded-card' : 'rounded-medium';
  if (image === null || image === broken) return <InitialsChip name={name} px={px} corners={corners} />;
  return (
    <img
      src={image}
      alt={name}
      width={px}
      height={px}
      style={{ width: px, height: px }}
      onError={() => setBroken(image)}
      className={`shrink-0 object-cover ${corners}`}
    />
  );
}

const InitialsChip = ({ name, px, corners }: { name: string; px: number; corners: string }) => (
  <span
    aria-hidden="true"
    style={{ width: px, height: px, fontSize: Math.round(px * 0.42) }}
    className={`bg-surface-pressed text-primary flex shrink-0 items-center justify-center leading-none font-semibold ${corners}`}
  >
    {nameInitials(name) || '?'}
  </span>
);
