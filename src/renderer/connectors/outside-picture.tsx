import { type CSSProperties, type ReactNode, useState } from 'react';
import { useLinkImage } from '../markdown/images/use-link-image';
import { nameInitials } from '../references/people';

interface OutsidePictureProps {
  url: string | null | undefined;
  alt: string;
  style?: CSSProperties;
  className: string;
  /** Stands in its place until it is there, and when it cannot be had. */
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
  /** Its corners. */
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
