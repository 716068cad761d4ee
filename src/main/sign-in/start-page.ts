import { messageOf } from '@vorn/shell/message-of';
import { PROTOCOL_SCHEME } from '../app-identity';

/** Opens the gateway's start page in the user's browser. If none opens, the link is printed for the user to open. */
export async function showStartPage(url: string, openExternal: (url: string) => Promise<void>): Promise<void> {
  try {
    await openExternal(url);
  } catch (error) {
    console.warn(`No browser opens here (${messageOf(error)}). To sign in, open this link in one: ${url}`);
  }
}

/** For development: follows the local gateway's start page like a user, and returns the link that leads back. */
export async function walkStartPage(url: string): Promise<string> {
  const response = await fetch(url);
  const link = new RegExp(`href="(${PROTOCOL_SCHEME}:[^"]+)"`).exec(await response.text())?.[1];
  if (!link) throw new Error(`The start page offers no way to sign in (HTTP ${response.status})`);
  return link;
}
