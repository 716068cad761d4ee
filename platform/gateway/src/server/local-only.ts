import type { IncomingHttpHeaders } from 'node:http';
import { GatewayError } from './gateway-error';

/** The application's pages are served from here; no such host can exist elsewhere. */
const APPLICATION_ORIGIN = 'https://ui.vorn.invalid';
const LOOPBACK_HOSTS = ['127.0.0.1', 'localhost', '[::1]'];

/**
 * Any web page that the person visits can reach the loopback interface, under a name of its own if it likes (DNS
 * rebinding). Only the application, pages of this machine, and programs that are no browser get in.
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
