import { type CSSProperties, type ReactNode, useState } from 'react';
import { useLinkImage } from '../markdown/images/use-link-image';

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
