import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { openGateway } from '@vorn/gateway/test-client';
import { UI_ORIGIN } from '@vorn/shared/local-images';
import { expect, onTestFinished, test } from 'vitest';
import { assertPagesAreLetIn } from './gateway.mjs';

const all = {
  'access-control-allow-origin': UI_ORIGIN,
  'access-control-allow-methods': '*',
  'access-control-allow-headers': 'Authorization, *',
  'access-control-expose-headers': 'ETag, Retry-After, X-Trace-Id',
};

async function openOther(status: number, headers: Record<string, string>) {
  const server = createServer((_request, response) => response.writeHead(status, headers).end());
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test('a release goes out only for a gateway that lets its pages in', async () => {
  await assertPagesAreLetIn(await openGateway());
  await assertPagesAreLetIn(await openOther(204, all));
});

test.each<[missing: string, status: number, headers: Record<string, string>]>([
  [`allow-origin: ${UI_ORIGIN}"`, 204, { ...all, 'access-control-allow-origin': 'https://vorn.example' }],
  ['allow-methods: patch"', 204, { ...all, 'access-control-allow-methods': 'GET, POST' }],
  ['allow-headers: authorization"', 204, { ...all, 'access-control-allow-headers': '*' }],
  ['expose-headers: retry-after, x-trace-id"', 204, { ...all, 'access-control-expose-headers': 'etag' }],
  ['status 405', 405, all],
])('a gateway that keeps them out is told what it lacks: %s', async (missing, status, headers) => {
  await expect(assertPagesAreLetIn(await openOther(status, headers))).rejects.toThrow(missing);
});

test('a gateway that is out of reach is named', async () => {
  await expect(assertPagesAreLetIn('http://127.0.0.1:1')).rejects.toThrow("http://127.0.0.1:1 can't be reached: ");
});
