import { once } from 'node:events';
import { truncate } from 'node:fs/promises';
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { runOperation } from '../engine';
import { makeFolder, run } from '../fixtures';

const MOST_BYTES = 1000;

/** Starts a gateway that only accepts small files. */
async function startGateway() {
  const uploads: { path: string | undefined; headers: IncomingHttpHeaders; body: string }[] = [];
  const server = createServer(async (request, response) => {
    const tooLarge = Number(request.headers['content-length']) > MOST_BYTES;
    const body = tooLarge ? '' : (await buffer(request)).toString('latin1');
    uploads.push({ path: request.url, headers: request.headers, body });
    response.writeHead(tooLarge ? 413 : 204).end();
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/base`, uploads };
}

const leg = {
  upload_url: '/api/upload?x=1',
  upload_token: 'secret',
  instance_id: 'one',
  encoding: { kind: 'identity' },
};

const fetchFile = (gatewayUrl: string | null, workdir: string, input: object) =>
  runOperation(
    { operation: 'fs.fetch', version: 1, workdir, input: { ...leg, ...input } },
    { signal: AbortSignal.timeout(5000), gatewayUrl, output: () => {} },
  );

test('delivers a file, or says why there is nothing to deliver', async () => {
  const png = Buffer.from('\x89PNG\r\n\x1a\n\0\xff', 'latin1');
  const folder = await makeFolder({ 'a.txt': png, 'b.SVG': '<svg/>', 'c.odd': 'c', empty: '', large: '' });
  await truncate(join(folder, 'large'), 50_000_000);
  const { url, uploads } = await startGateway();
  const tokenOf = async (path: string) => (await run('fs.stat:3', folder, { path })).read_token;
  const cases: [input: { path: string; [member: string]: unknown }, outcome: string, type?: string, body?: string][] = [
    [{ path: 'a.txt' }, 'ok', 'image/png', png.toString('latin1')],
    [{ path: 'b.SVG' }, 'ok', 'image/svg+xml', '<svg/>'],
    [{ path: 'c.odd' }, 'ok', 'application/octet-stream', 'c'],
    [{ path: 'empty' }, 'ok', 'application/octet-stream', ''],
    [{ path: 'a.txt', known_read_token: await tokenOf('a.txt') }, 'unchanged'],
    [{ path: 'a.txt', encoding: { kind: 'image', max_dimension_px: 9, max_bytes: 9 } }, 'unsupported_encoding'],
    [{ path: 'missing' }, 'not_found'],
    [{ path: '.' }, 'not_a_file'],
  ];
  for (const [input, outcome, type, body = ''] of cases) {
    const read_token = await tokenOf(input.path).then((token) => token ?? null);
    const result = { variant: 'delivered', outcome, bytes_sent: body.length, read_token };
    expect(await fetchFile(url, folder, input), JSON.stringify(input)).toEqual({ result });
    const { path, headers, body: received } = uploads.pop() ?? {};
    expect({ path, received }).toEqual({ path: '/base/api/upload?x=1', received: body });
    expect(headers).toMatchObject({
      authorization: 'Bearer secret',
      'x-vorn-instance': 'one',
      'x-vorn-outcome': outcome,
      ...(read_token !== null && { 'x-vorn-read-token': read_token }),
      ...(type && { 'content-type': type }),
    });
  }
  const refused = await fetchFile(url, folder, { path: 'large' });
  expect(refused).toMatchObject({ result: { outcome: 'too_large', bytes_sent: 0 } });
});

test('sends nothing anywhere but to the gateway that asks', async () => {
  const folder = await makeFolder({ file: 'text' });
  const { url, uploads } = await startGateway();
  for (const [gatewayUrl, upload_url] of [
    ['http://127.0.0.1:1', `${url}/upload`],
    ['http://127.0.0.1:1', `//${new URL(url).host}/upload`],
    ['http://127.0.0.1:1', `@${new URL(url).host}/upload`],
    [null, '/upload'],
  ] as const) {
    expect(await fetchFile(gatewayUrl, folder, { path: 'file', upload_url })).toHaveProperty('error');
  }
  expect(uploads).toEqual([]);
});
