import { UNREACHABLE } from '@vorn/gateway-api/http-error';
import { PROTOCOL_SCHEME } from '../app-identity';

/** For development: follows the local gateway's start page like a user, and returns the link that leads back. */
export async function walkStartPage(url: string): Promise<string> {
  const response = await fetch(url).catch(() => Promise.reject(new Error(`${UNREACHABLE} Try again.`)));
  const link = new RegExp(`href="(${PROTOCOL_SCHEME}:[^"]+)"`).exec(await response.text())?.[1];
  if (!link) throw new Error(`The start page offers no way to sign in (HTTP ${response.status})`);
  return link;
}
