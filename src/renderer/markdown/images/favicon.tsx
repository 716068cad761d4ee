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

const ACCENTS = [
  '#e5484d',
  '#e54d2e',
  '#ffb224',
  '#46a758',
  '#12a594',
  '#0091ff',
  '#3e63dd',
  '#8e4ec6',
  '#e93d82',
] as const;

/** First parts of a host's name that don't tell whose site it is. */
const SECTIONS = ['docs', 'www', 'blog', 'en', 'app', 'm'];

/** The name of a linked site on every screen. */
export function hostLabel(url: string): string {
  const host = URL.canParse(url) && new URL(url).hostname;
  // Text like "localhost:3000" passes for an address without a host.
  return (host || url.replace(/^https?:\/\//, '').replace(/\/.*/s, '')).replace(/^www\./, '');
}

/** One letter or digit for a site without an icon. */
export function domainMonogram(url: string): string {
  const host = hostLabel(url);
  const labels = host.split('.').filter(Boolean);
  const name = labels.length > 2 && SECTIONS.includes(labels[0] as string) ? labels[1] : labels[0];
  return name?.match(/[a-z0-9]/i)?.[0].toUpperCase() ?? '?';
}

/** Returns a site's colour, which is the same in every window. */
export function domainAccent(url: string): string {
  return ACCENTS[hashString(hostLabel(url)) % ACCENTS.length] as string;
}

function hashString(text: string) {
  let hash = 0;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) | 0;
  return Math.abs(hash);
}
