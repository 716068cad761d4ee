import type { KeyboardEvent } from 'react';

/** Opens an address outside the application, in the user's browser. */
export function openUrl(url: string) {
  desktopBridge.openExternal(url).catch((error) => console.error(`[open-url] ${url} was not opened:`, error));
}

/** For an element that acts as a link: Enter and Space open the address as a click does. Controls within it have their own. */
export const onLinkKeyDown = (url: string) => (event: KeyboardEvent) => {
  if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
  event.preventDefault();
  if (!event.repeat) openUrl(url);
};
