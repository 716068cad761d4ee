import { createHmac, randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { userInfo } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { httpURL } from '@vorn/gateway-api/environments';

/** Returns the path of the gateway's key, which is new at each start. Only the gateway's own account can read it. */
export const keyFile = (port: number) => join(userInfo().homedir, '.vorn', `gateway-${port}`);

const prove = (port: number, text: string) =>
  createHmac('sha256', readFileSync(keyFile(port)))
    .update(text)
    .digest('base64url');

/**
 * Opens a port that forwards to the local gateway, and returns it. Used in development only. While the gateway isn't
 * running, another account of this machine could listen on its port, get the user's token and control the toolbox. So
 * connections are forwarded only to a gateway that proves to know the key.
 */
export async function openWayToGateway(port: number): Promise<number> {
  const server = createServer({ noDelay: true }, async (near) => {
    // The gateway tells by its port whose a connection is. Another account can have the same port at 127.0.0.2.
    if (near.remoteAddress !== '127.0.0.1') return void near.destroy();
    const far = connect({ port, host: '127.0.0.1', noDelay: true });
    for (const end of [near, far]) end.on('error', () => {}); // the client sees a connection that breaks off
    try {
      if (await knowsKey(far, port, near)) await Promise.all([pipeline(near, far), pipeline(far, near)]);
    } catch {
      // the gateway isn't running, or one end has closed
    } finally {
      near.destroy();
      far.destroy();
    }
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

/**
 * Returns whether the gateway proves to know the key. The request also names the connection that will be forwarded, so
 * that the gateway can check whose it is.
 */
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
 * Adds a proof for this one sign-in to the address that the browser opens. The key itself stays here. The address has
 * the gateway's own port, which people can forward to the machine of their browser. Addresses of other gateways stay as
 * they are.
 */
export function proveOwner(startURL: string, port: number): string {
  const url = new URL(startURL);
  if (url.origin !== httpURL('local') || !existsSync(keyFile(port))) return startURL;
  url.port = String(port);
  url.searchParams.set('proof', prove(port, `sign-in ${url.searchParams.get('challenge')}`));
  return url.href;
}
