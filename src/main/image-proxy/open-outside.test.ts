import { type AddressInfo, createServer, type LookupFunction } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openOutside } from './open-outside';
import { isOutside } from './outside-address';

test.each([
  ['0.0.0.0', false],
  ['10.1.2.3', false],
  ['100.64.0.1', false],
  ['100.128.0.1', true],
  ['127.8.8.8', false],
  ['169.254.169.254', false],
  ['172.15.0.1', true],
  ['172.31.255.255', false],
  ['172.32.0.1', true],
  ['192.168.1.1', false],
  ['224.0.0.251', false],
  ['255.255.255.255', false],
  ['8.8.8.8', true],
  ['::', false],
  ['::1', false],
  ['::ffff:127.0.0.1', false],
  ['::ffff:a9fe:a9fe', false],
  ['::ffff:8.8.8.8', true],
  ['64:ff9b::c0a8:101', false],
  ['64:ff9b::808:808', true],
  ['fd00:ec2::254', false],
  ['fe80::1', false],
  ['fe80::1%eth0', false],
  ['ff02::fb', false],
  ['2606:4700::1111', true],
])('%s is outside: %s', (address, outside) => {
  expect(isOutside(address)).toBe(outside);
});

let connections = 0;
const server = createServer((socket) => {
  connections++;
  socket.destroy();
});
const port = () => (server.address() as AddressInfo).port;
beforeAll(() => new Promise<void>((listening) => server.listen(0, '::', listening)));
afterAll(() => void server.close());

/** Returns a name service that answers with these addresses, as the owner of a name can arrange. */
const leadsTo =
  (...addresses: string[]): LookupFunction =>
  (_host, _options, done) =>
    done(
      null,
      addresses.map((address) => ({ address, family: address.includes(':') ? 6 : 4 })),
    );

test.each<[host: string, lookUp?: LookupFunction]>([
  ['127.0.0.1'],
  ['2130706433'],
  ['[::1]'],
  ['[::ffff:127.0.0.1]'],
  ['localhost'],
  ['images.example', leadsTo('127.0.0.1')],
  ['images.example', leadsTo('::1')],
  ['images.example', leadsTo('2606:4700::1111', '127.0.0.1')],
])('nothing connects to this machine as %s', async (host, lookUp) => {
  const { signal } = new AbortController();
  const url = new URL(`https://${host}:${port()}/`);
  await expect(openOutside(url, { signal }, lookUp)).rejects.toThrow('is no address of the internet');
  expect(connections).toBe(0);
});
