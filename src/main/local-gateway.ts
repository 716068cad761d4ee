import { createHmac, randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { userInfo } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { httpURL } from '@vorn/gateway-api/environments';

/** The gateway's key, which only the account that runs it can read. It is a new one at each start. */
export const keyFile = (port: number) => join(userInfo().homedir, '.vorn', `gateway-${port}`);

const prove = (port: number, text: string) =>
  createHmac('sha256', readFileSync(keyFile(port)))
    .update(text)
    .digest('base64url');

/**
 * For development. When the local gateway isn't running, any account of this machine can listen in its place: it would
 * get the user's token, and the toolbox would do what it says. So this process holds a port for the pages and the
 * toolbox, and each connection goes on only to a gateway that knows the key. Returns that port.
 */
export async function openWayToGateway(port: number): Promise<number> {
  const server = createServer({ noDelay: true }, async (near) => {
    const far = connect({ port, host: '127.0.0.1', noDelay: true });
    for (const end of [near, far]) end.on('error', () => {}); // the client hears of it as a connection that breaks off
    try {
      if (await knowsKey(far, port, near)) await Promise.all([pipeline(near, far), pipeline(far, near)]);
    } catch {
      // no gateway runs, or one end is gone
    } finally {
      near.destroy();
      far.destroy();
    }
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

/** The gateway also looks whose connection it is that goes on to it. */
async function knowsKey(gateway: Socket, port: number, { remotePort, localPort }: Socket): Promise<boolean> {
  const question = randomUUID();
  const proof = prove(port, `gateway ${question}`);
  gateway.write(
    `GET /_owner?question=${question}&from=${remotePort}&to=${localPort} HTTP/1.1\r\nhost: 127.0.0.1\r\n\r\n`,
  );
  let answer = '';
  for await (const piece of gateway.iterator({ destroyOnReturn: false })) {
    answer += piece;
    if (answer.endsWith('}')) return answer.endsWith(`"${proof}"}`);
  }
  return false;
}

/**
 * The browser takes along a proof for this one sign-in, never the key. It goes to the gateway's own port, which people
 * can forward to where their browser runs. Any other gateway gets the address as it is.
 */
export function proveOwner(startURL: string, port: number): string {
  const url = new URL(startURL);
  if (url.origin !== httpURL('local') || !existsSync(keyFile(port))) return startURL;
  url.port = String(port);
  url.searchParams.set('proof', prove(port, `sign-in ${url.searchParams.get('challenge')}`));
  return url.href;
}
