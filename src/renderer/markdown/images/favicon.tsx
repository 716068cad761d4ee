import { domainAccent, domainMonogram, hostLabel } from '@vorn/toolbox-protocol/site-display';
import { useState } from 'react';
import { useMarkdownSources } from '../../store/markdown-context';
import { useRemoteImage } from './remote-images';

interface SiteIconProps {
  url: string;
  /** Pixels. */
  size: number;
}

/** A site's icon, or its letter on its colour while there is none. */
export function Favicon({ url, size }: SiteIconProps) {
  const icon = useRemoteImage(hostLabel(url), useMarkdownSources().getFavicon);
  const [broken, setBroken] = useState<string | null>(null);
  if (icon === null || icon === broken) return <SourceChip url={url} size={size} />;
  return (
    <img
      src={icon}
      alt=""
      aria-hidden="true"
      onError={() => setBroken(icon)}
      style={{ width: size, height: size }}
      className="inline-block shrink-0 rounded-full object-cover"
    />
  );
}

export function SourceChip({ url, size }: SiteIconProps) {
  return (
    <span
      aria-hidden="true"
      style={{
        width: size,
        height: size,
        background: domainAccent(url),
        fontSize: Math.round(size * 0.6),
      }}
      data-letter={domainMonogram(url)} // drawn by CSS, so that it isn't copied with the sentence
      className="inline-flex shrink-0 items-center justify-center rounded-full leading-none font-semibold text-white before:content-[attr(data-letter)] before:[text-box:trim-both_cap_alphabetic]"
    />
  );
}
