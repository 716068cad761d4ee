import { existsSync, readFileSync } from 'node:fs';
import type { Socket } from 'node:net';
import { GatewayError } from './gateway-error';

type Ends = Pick<Socket, 'remoteAddress' | 'remotePort' | 'localPort'>;

/**
 * What the person's browser opens stands on its command line, where every account of the machine reads the address and
 * the secret in it. So no other account gets an answer, where the system tells whose a connection is (Linux).
 */
export function refuseOtherAccounts({ remoteAddress, remotePort, localPort }: Ends) {
  if (!remotePort || !localPort) return; // it comes from this process
  const tables = ['/proc/net/tcp', '/proc/net/tcp6'].filter((path) => existsSync(path));
  if (tables.length === 0) return;
  const end = (port: number) => `0100007F:${port.toString(16).toUpperCase().padStart(4, '0')}`;
  // Then come state, queues, timer, retransmits, the account, a timeout, and an inode unless the socket was given up.
  const row = new RegExp(`${end(remotePort)} \\w*${end(localPort)}(?: +\\S+){4} +(\\d+) +\\d+ +[1-9]`);
  const account = row.exec(tables.map((path) => readFileSync(path, 'latin1')).join(''))?.[1];
  const mayEnter = account === '0' || account === String(process.getuid?.()); // root reaches everything anyway
  if (remoteAddress === '127.0.0.1' && mayEnter) return;
  throw new GatewayError(403, 'FORBIDDEN', 'This is for the account that runs the gateway.');
}
