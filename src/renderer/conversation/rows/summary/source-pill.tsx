import { OctagonX } from 'lucide-react';
import { Favicon, hostLabel } from '../../../markdown/images/favicon';
import { webLinkProps } from '../../../references/open-reference';
import { SlidingTitle } from '../../../tools/rows/sliding-title';

/** Pills overlap, and move apart while the pointer is on them. */
export const PILL_SPACING =
  '-ml-2.5 transition-[margin] duration-300 ease-out group-hover/titles:ml-1 group-hover/titles:duration-200 motion-reduce:transition-none';

interface SourcePillProps {
  url: string;
  title: string;
  hasFailed: boolean;
}

/** A page's icon. While the pointer is on the row of pills, the page's title stands beside it. */
export function SourcePill({ url, title, hasFailed }: SourcePillProps) {
  const label = title.trim() || hostLabel(url);
  const look = hasFailed
    ? 'border-error/40 text-error-ink bg-[color-mix(in_srgb,var(--color-error)_6%,var(--color-surface-page))]'
    : 'border-line bg-surface-page text-muted';
  return (
    <span
      role="img"
      aria-label={label}
      {...webLinkProps(url)}
      className={`text-small hover:text-highlight flex h-[22px] max-w-25 cursor-pointer items-center rounded-full border px-1 transition-[padding] duration-300 ease-out group-hover/titles:px-2 group-hover/titles:duration-200 focus-visible:-outline-offset-2 motion-reduce:transition-none ${look}`}
    >
      {hasFailed ? <OctagonX size={12} className="shrink-0" /> : <Favicon url={url} size={12} />}
      <SlidingTitle maxWidth={72}>{label}</SlidingTitle>
    </span>
  );
}
