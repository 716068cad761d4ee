/*
 * Draws a web page as a small round pill that opens the page and widens to show its title. The
 * widening is pure CSS and depends on an ancestor with the class group/pills, so hovering over one
 * pill opens all in that group.
 */
import { hostLabel } from '@vorn/toolbox-protocol/site-display';
import { OctagonX } from 'lucide-react';
import { Favicon } from '../../markdown/images/favicon';
import { linkProps, referenceTarget, webOpener } from '../../references/reference-target';

/** They overlap at rest, and stand apart under the pointer. */
export const PILL_SPACING =
  '-ml-2.5 transition-[margin] duration-300 ease-out group-hover/pills:ml-1 group-hover/pills:duration-200 motion-reduce:transition-none';

interface SourcePillProps {
  url: string;
  title: string;
  hasFailed: boolean;
}

/** A page's icon, and its title while the pointer is on its neighbours or itself. */
export function SourcePill({ url, title, hasFailed }: SourcePillProps) {
  // The error tint is mixed into the page colour instead of being transparent, because pills
  // overlap at rest and the one beneath would show through.
  const look = hasFailed
    ? 'border-error/40 text-error-ink bg-[color-mix(in_srgb,var(--color-error)_6%,var(--color-surface-page))]'
    : 'border-line bg-surface-page text-muted';
  // The grid column grows from 0fr to 1fr, which animates to the title's own width. The inner
  // min-w-0 and overflow-hidden let it shrink to nothing.
  return (
    <span
      role="img"
      aria-label={title.trim() || hostLabel(url)}
      {...linkProps(referenceTarget(null, webOpener(url)))}
      className={`text-small hover:text-highlight flex h-[22px] max-w-25 cursor-pointer items-center rounded-full border px-1 transition-[padding] duration-300 ease-out group-hover/pills:px-2 group-hover/pills:duration-200 focus-visible:-outline-offset-2 motion-reduce:transition-none ${look}`}
    >
      {hasFailed ? <OctagonX size={12} className="shrink-0" /> : <Favicon url={url} size={12} radius={12} />}
      <span className="grid grid-cols-[0fr] transition-[grid-template-columns] duration-300 ease-out group-hover/pills:grid-cols-[1fr] group-hover/pills:duration-200 motion-reduce:transition-none">
        <span className="min-w-0 overflow-hidden">
          <span className="block max-w-18 truncate pl-1">{title.trim() || hostLabel(url)}</span>
        </span>
      </span>
    </span>
  );
}
