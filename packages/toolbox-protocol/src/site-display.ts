// How every screen names a linked site, and which letter and colour stand for it.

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
