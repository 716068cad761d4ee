import type { MouseEvent } from 'react';
import { onLinkKeyDown, openUrl } from '../../components/ui/open-url';

/** Makes an element a link to a page outside. What is a link or button within it acts alone. */
export const linkAround = (url: string) => ({
  role: 'link',
  tabIndex: 0,
  onClick({ target, currentTarget }: MouseEvent) {
    if ((target as Element).closest('a, button, [role="link"]') === currentTarget) openUrl(url);
  },
  onKeyDown: onLinkKeyDown(url),
});
