import type { KeyboardEvent, MouseEvent, SyntheticEvent } from 'react';
import { onLinkKeyDown, openUrl } from '../../components/ui/open-url';

/** Makes an element a link to a page outside. What is a link or button within it acts alone. */
export const linkAround = (url: string) => ({
  role: 'link',
  tabIndex: 0,
  onClick(event: MouseEvent) {
    if (isMeant(event)) openUrl(url);
  },
  onKeyDown(event: KeyboardEvent) {
    if (isMeant(event)) onLinkKeyDown(url)(event);
  },
});

const isMeant = ({ target, currentTarget }: SyntheticEvent) =>
  (target as Element).closest('a, button, [role="link"]') === currentTarget;
