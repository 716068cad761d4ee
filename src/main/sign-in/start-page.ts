import { messageOf } from '@vorn/shell/message-of';
import { PROTOCOL_SCHEME } from '../app-identity';

/** Shows the gateway's start page in the person's browser. Where none opens, they take the link to one themselves. */
export async function showStartPage(url: string, openExternal: (url: string) => Promise<void>): Promise<void> {
  try {
    await openExternal(url);
  } catch (error) {
    console.warn(`No browser opens here (${messageOf(error)}). To sign in, open this link in one: ${url}`);
  }
}

/** For development: does what a person does on the local gateway's start page, and answers the link that leads back. */
export async function walkStartPage(url: string): Promise<string> {
  const response = await fetch(url);
  const link = new RegExp(`href="(${PROTOCOL_SCHEME}:[^"]+)"`).exec(await response.text())?.[1];
  if (!link) throw new Error(`The start page offers no way to sign in (HTTP ${response.status})`);
  return link;
}
