import type { MouseEvent, ReactNode } from 'react';
import { webLinkProps } from './reference-target';

interface OutsideLinkProps {
  /** Words without a page of the web are no link. */
  url: string | null | undefined;
  className?: string;
  title?: string;
  children: ReactNode;
}

/** Words that open a page in the browser. What they stand in, like a row or a card, does not hear of their clicks. */
export function OutsideLink({ url, className = '', ...words }: OutsideLinkProps) {
  const link = webLinkProps(url);
  if (!link) return <span className={className} {...words} />;
  const props = {
    ...link,
    onClick(event: MouseEvent) {
      event.stopPropagation();
      link.onClick(event);
    },
  };
  return <span {...props} className={`cursor-pointer hover:underline ${className}`} {...words} />;
}
