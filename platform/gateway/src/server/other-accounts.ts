import { existsSync, readFileSync } from 'node:fs';
import type { Socket } from 'node:net';
import { GatewayError } from './gateway-error';

type Ends = Pick<Socket, 'remoteAddress' | 'remotePort' | 'localPort'>;

/**
 * Refuses connections of other accounts on Linux, where the system tells whose a connection is. Addresses that are
 * opened in a browser appear on its command line, so every account of the machine can read the secrets in them.
 */
export function refuseOtherAccounts({ remoteAddress, remotePort, localPort }: Ends) {
  if (!remotePort || !localPort) return; // a connection within this process
  const tables = ['/proc/net/tcp', '/proc/net/tcp6'].filter((path) => existsSync(path));
  if (tables.length === 0) return;
  const end = (port: number) => `0100007F:${port.toString(16).toUpperCase().padStart(4, '0')}`;
  // The columns after the addresses are state, queues, timer, retransmits, account, timeout and inode. The inode is 0
  // for a closed socket.
  const row = new RegExp(`${end(remotePort)} \\w*${end(localPort)}(?: +\\S+){4} +(\\d+) +\\d+ +[1-9]`);
  const account = row.exec(tables.map((path) => readFileSync(path, 'latin1')).join(''))?.[1];
  const mayEnter = account === '0' || account === String(process.getuid?.()); // root can reach everything anyway
  if (remoteAddress === '127.0.0.1' && mayEnter) return;
  throw new GatewayError(403, 'FORBIDDEN', 'This is for the account that runs the gateway.');
}
