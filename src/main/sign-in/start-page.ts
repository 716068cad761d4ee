import { createHmac } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { userInfo } from 'node:os';
import { join } from 'node:path';
import { httpURL } from '@vorn/gateway-api/environments';
import { messageOf } from '@vorn/shell/message-of';

/**
 * Every account of this machine reaches the local gateway, which lets in only who can read its key. The browser takes
 * along a proof for this one sign-in, never the key. Any other gateway gets the address as it is.
 */
export function proveOwner(startURL: string): string {
  const { origin, port, searchParams } = new URL(startURL);
  if (origin !== httpURL('local')) return startURL;
  const file = join(userInfo().homedir, '.vorn', `gateway-${port}`);
  if (!existsSync(file)) return startURL;
  const proof = createHmac('sha256', readFileSync(file)).update(`sign-in ${searchParams.get('challenge')}`);
  return `${startURL}&proof=${proof.digest('base64url')}`;
}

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
  const link = /href="(vorn:[^"]+)"/.exec(await response.text())?.[1];
  if (!link) throw new Error(`The start page offers no way to sign in (HTTP ${response.status})`);
  return link;
}
