import { type CSSProperties, type ReactNode, useState } from 'react';
import { useLinkImage } from '../markdown/images/use-link-image';
import { nameInitials } from '../references/people';

interface OutsidePictureProps {
  url: string | null | undefined;
  alt: string;
  style?: CSSProperties;
  className: string;
  /** Shown until the picture is loaded, and if it can't be loaded. */
  fallback: ReactNode;
}

/** A picture of another site. */
export function OutsidePicture({ url, fallback, ...image }: OutsidePictureProps) {
  const src = useLinkImage(url);
  const [broken, setBroken] = useState<string | null>(null);
  if (src === null || src === broken) return fallback;
  // biome-ignore lint/a11y/useAltText: it is among the properties
  return <img src={src} onError={() => setBroken(src)} {...image} />;
}

interface PersonPictureProps {
  name: string;
  url: string | null | undefined;
  px: number;
  /** Sets the shape of its corners. */
  className: string;
}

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
          className={`bg-surface-pressed text-primary flex shrink-0 items-center justify-center leading-none font-semibold ${className}`}
        >
          {nameInitials(name) || '?'}
        </span>
      }
    />
  );
}
