import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { revealHiddenInName } from '../../components/ui/revealed-text';

const URL_TOOLTIP_MAX = 100;
const SHOWN_END = 35;
const LINK_TOOLTIP_DELAY_MS = 1000;

interface LinkTooltipProps {
  destination: string;
  /** What stands in the text. */
  label: string;
  icon?: LucideIcon;
  children: ReactNode;
}

/** Tells where a link leads, unless its text says so already. */
export function LinkTooltip({ destination, label, icon, children }: LinkTooltipProps) {
  if (label === revealHiddenInName(destination)) return children;
  const message = revealHiddenInName(truncateUrl(destination));
  return (
    <Tooltip message={message} icon={icon} delay={LINK_TOOLTIP_DELAY_MS} placement="below" inline>
      {children}
    </Tooltip>
  );
}

const SHOWN_START = URL_TOOLTIP_MAX - SHOWN_END - 1;
/** Matches an address up to the end of its site's name. Any number of slashes, and anything with an "@", can come before. */
const SITE_RE = /^(\w+:[/\\]*)(?:[^/?#\\]*@)?([^/?#\\]*)/;

/** Keeps both ends: they tell the site and the page. Of a long name of a site, its end tells whose it is. */
export function truncateUrl(url: string) {
  if (url.length <= URL_TOOLTIP_MAX) return url;
  const [before = '', scheme = '', site = ''] = SITE_RE.exec(url) ?? [];
  const isCut = before.length > SHOWN_START;
  const start = isCut ? `${scheme}…${site.slice(scheme.length + 1 - SHOWN_START)}` : url.slice(0, SHOWN_START);
  return `${start}…${url.slice(-SHOWN_END)}`;
}
