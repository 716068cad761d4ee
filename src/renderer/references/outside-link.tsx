import type { MouseEvent, ReactNode } from 'react';
import { webLinkProps } from './open-reference';

interface OutsideLinkProps {
  /** The page that a click opens. Without an address of the web, the words are no link. */
  url: string | null | undefined;
  className?: string;
  /** What only a link looks like, as its colour. */
  linkClass?: string;
  title?: string;
  children: ReactNode;
}

/** Words that open a page in the browser. Their clicks don't reach the row or card around them. */
export function OutsideLink({ url, className = '', linkClass = '', ...words }: OutsideLinkProps) {
  const link = webLinkProps(url);
  if (!link) return <span className={className} {...words} />;
  const props = {
    ...link,
    onClick(event: MouseEvent) {
      event.stopPropagation();
      link.onClick(event);
    },
  };
  return <span {...props} className={`cursor-pointer hover:underline ${linkClass} ${className}`} {...words} />;
}
