import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { Tooltip } from '../../components/ui/hover-details/tooltip';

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
  if (label === destination) return children;
  return (
    <Tooltip message={truncateUrl(destination)} icon={icon} delay={LINK_TOOLTIP_DELAY_MS} placement="below" inline>
      {children}
    </Tooltip>
  );
}

/** Keeps both ends: they tell the site and the page. */
export function truncateUrl(url: string) {
  if (url.length <= URL_TOOLTIP_MAX) return url;
  return `${url.slice(0, URL_TOOLTIP_MAX - SHOWN_END - 1)}…${url.slice(-SHOWN_END)}`;
}
