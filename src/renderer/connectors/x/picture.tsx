import { type CSSProperties, type ReactNode, useState } from 'react';
import { useLinkImage } from '../../markdown/images/use-link-image';

interface PictureProps {
  url: string | undefined;
  alt: string;
  style?: CSSProperties;
  className: string;
  /** Stands in its place until it is there, and when it cannot be had. */
  fallback: ReactNode;
}

/** A picture of another site. */
export function Picture({ url, fallback, ...image }: PictureProps) {
  const src = useLinkImage(url);
  const [broken, setBroken] = useState<string | null>(null);
  if (src === null || src === broken) return fallback;
  // biome-ignore lint/a11y/useAltText: it is among the properties
  return <img src={src} onError={() => setBroken(src)} {...image} />;
}
