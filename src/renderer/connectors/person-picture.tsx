/*
 * Shows a person's picture through `OutsidePicture`, which gets the initials as its fallback. The
 * two share one size and the same corner classes, so the layout stays as it is when one takes the
 * other's place. A name without initials gives "?".
 */
import { nameInitials } from '../references/people';
import { OutsidePicture } from './outside-picture';

interface PersonPictureProps {
  name: string;
  url: string | null | undefined;
  px: number;
  /** Sets the shape of its corners. */
  className: string;
}

/** Somebody's picture, or the initials until it is loaded. */
export function PersonPicture({ name, url, px, className }: PersonPictureProps) {
  const size = { width: px, height: px };
  return (
    <OutsidePicture
      url={url}
      alt={name}
      style={size}
      className={`shrink-0 object-cover ${className}`}
      fallback={
        <span
          aria-hidden="true"
          style={{ ...size, fontSize: Math.round(px * 0.42) }}
          className={`bg-surface-pressed text-highlight flex shrink-0 items-center justify-center leading-none font-semibold ${className}`}
        >
          {nameInitials(name) || '?'}
        </span>
      }
    />
  );
}
