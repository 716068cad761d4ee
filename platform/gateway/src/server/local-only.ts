import type { IncomingHttpHeaders } from 'node:http';
import { GatewayError } from './gateway-error';

/** The origin of the application's pages. No website can have it, since the top-level domain "invalid" is reserved. */
const APPLICATION_ORIGIN = 'https://ui.vorn.invalid';
const LOOPBACK_HOSTS = ['127.0.0.1', 'localhost', '[::1]'];

/**
 * Refuses requests of web pages. Any page that the user visits can reach this machine's ports, even through a domain of
 * its own (DNS rebinding). Only the application, pages of this machine, and programs other than browsers get in.
 */
export function refuseStrangers({ host, origin }: IncomingHttpHeaders) {
  if (!isLoopback(`http://${host}`)) {
    throw new GatewayError(403, 'FORBIDDEN', `This gateway answers on this machine alone, not as "${host}".`);
  }
  if (origin !== undefined && origin !== APPLICATION_ORIGIN && !isLoopback(origin)) {
    throw new GatewayError(403, 'FORBIDDEN', `Pages of ${origin} may not use this gateway.`);
  }
}

function isLoopback(address: string): boolean {
  return URL.canParse(address) && LOOPBACK_HOSTS.includes(new URL(address).hostname);
}
