import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { fetchImage, type ImageRequest } from './fetch-image';
import { keepImages } from './image-proxy';
import { isPublicAddress } from './public-address';

const MAX_BYTES = 1000;
const image = (length: number, type = 'image/png'): RequestListener => {
  return (_request, response) => response.writeHead(200, { 'Content-Type': type }).end(Buffer.alloc(length));
};
const redirect = (location: string): RequestListener => {
  return (_request, response) => response.writeHead(302, { Location: location }).end();
};

let sent = 0;
const routes = new Map<string, RequestListener>([
  ['/largest', image(MAX_BYTES)],
  ['/too-large', image(MAX_BYTES + 1)],
  ['/empty', image(0)],
  ['/page', image(10, 'text/html')],
  ['/missing', (_request, response) => response.writeHead(404, { 'Content-Type': 'image/png' }).end('x')],
  ['/moved', redirect('/largest')],
  ['/to-name', (request, response) => redirect(`http://localhost:${port()}/largest`)(request, response)],
  ['/to-neighbour', (request, response) => redirect(`http://127.0.0.2:${port()}/largest`)(request, response)],
  ['/round', redirect('/round')],
  ['/slow', () => {}],
  [
    '/endless',
    (_request, response) => {
      response.writeHead(200, { 'Content-Type': 'image/png' });
      const more = () => {
        sent += 100_000;
        if (!response.destroyed) response.write(Buffer.alloc(100_000), more);
      };
      more();
    },
  ],
]);
const server = createServer((request, response) => routes.get(request.url ?? '')?.(request, response));
const port = () => (server.address() as AddressInfo).port;

beforeAll(() => new Promise<void>((listening) => server.listen(0, '0.0.0.0', listening)));
afterAll(() => void server.closeAllConnections());

const request: ImageRequest = { maxBytes: MAX_BYTES, mayConnect: (address) => address === '127.0.0.1' };
const fetchPath = (path: string) => fetchImage(`http://127.0.0.1:${port()}${path}`, request, 500);

test.each([
  ['/largest', true],
  ['/too-large', false],
  ['/empty', false],
  ['/page', false],
  ['/missing', false],
  ['/moved', true],
  ['/to-name', true],
  ['/to-neighbour', false],
  ['/round', false],
  ['/slow', false],
])('%s: %s', async (path, found) => {
  const expected = `data:image/png;base64,${Buffer.alloc(MAX_BYTES).toString('base64')}`;
  expect(await fetchPath(path)).toBe(found ? expected : null);
});

test('stops reading past the limit', async () => {
  expect(await fetchPath('/endless')).toBeNull();
  const after = sent;
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(sent).toBeLessThan(after + 1_000_000);
});

test('a name of this machine is not asked for images that a message names', async () => {
  const url = `http://localhost:${port()}/largest`;
  expect(await fetchImage(url, { ...request, mayConnect: isPublicAddress })).toBeNull();
});

test.each([
  ['93.184.216.34', true],
  ['2606:2800:220:1::1', true],
  ['::ffff:93.184.216.34', true],
  ['127.0.0.1', false],
  ['169.254.169.254', false],
  ['172.31.0.1', false],
  ['172.32.0.1', true],
  ['192.168.1.1', false],
  ['::1', false],
  ['::ffff:10.0.0.1', false],
  ['fd00::1', false],
  ['fe80::1', false],
])('%s is public: %s', (address, expected) => {
  expect(isPublicAddress(address)).toBe(expected);
});

test('keeps the answers that were used last, failures included', async () => {
  const fetch = vi.fn(async (key: string) => (key === 'a' ? null : key));
  const image = keepImages(fetch);
  expect(await Promise.all([image('a'), image('a')])).toEqual([null, null]);
  for (let key = 1; key < 512; key++) await image(String(key));
  await image('a');
  expect(fetch).toHaveBeenCalledTimes(512);

  await image('one more'); // takes the place of "1"
  await image('a');
  expect(fetch).toHaveBeenCalledTimes(513);
  await image('1');
  expect(fetch).toHaveBeenCalledTimes(514);
});
