import { createContext, type ReactNode } from 'react';
import { LINK_LOOK } from './link-look';
import { LinkTooltip } from './link-tooltip';

/** Whether the content stands in a link, so that a click follows that. */
export const InLinkContext = createContext(false);

interface ExternalLinkProps {
  href: string | undefined;
  /** The link's plain text. */
  label: string;
  children: ReactNode;
}

/** Links only to web addresses. A relative address would lead the browser into the files of this page. */
export function ExternalLink({ href, label, children }: ExternalLinkProps) {
  if (!href) return children;
  return (
    <LinkTooltip destination={href} label={label}>
      {/^https?:\/\//i.test(href) ? (
        <a href={href} target="_blank" rel="noopener noreferrer" className={LINK_LOOK}>
          <InLinkContext value={true}>{children}</InLinkContext>
        </a>
      ) : (
        children
      )}
    </LinkTooltip>
  );
}
