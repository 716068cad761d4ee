import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, get } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import tls from 'node:tls';
import { expect, onTestFinished, test, vi } from 'vitest';
import { trustSystem } from './system-authorities';

// An authority that nobody else trusts. It has certified itself as 127.0.0.1.
const key = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgPBO2niY5uSa4+KC9
ZMoRhRXMtZ7n8L8fQLTEJpoqstihRANCAASSSL5JKZMpdEWPvoYz41aYhUu4/NSl
NHM3RkKs79fp/l1NMw14/ymclYuWqzchMnCipxtjOy2UY5NSjbUs+Rq+
-----END PRIVATE KEY-----`;
const cert = `-----BEGIN CERTIFICATE-----
MIIBjTCCATKgAwIBAgIUGXb8WHw/CAD9uQ5WOym6j8Kc+cswCgYIKoZIzj0EAwIw
EjEQMA4GA1UEAwwHQ29tcGFueTAgFw0yNjEyMzAxNDU1MjhaGA8yMTI2MTIwNjE0
NTUyOFowEjEQMA4GA1UEAwwHQ29tcGFueTBZMBMGByqGSM49AgEGCCqGSM49AwEH
A0IABJJIvkkpkyl0RY++hjPjVpiFS7j81KU0czdGQqzv1+n+XU0zDXj/KZyVi5ar
NyEycKKnG2M7LZRjk1KNtSz5Gr6jZDBiMB0GA1UdDgQWBBTBgHRzgldf82B7KpYd
+3bFKXLb6zAfBgNVHSMEGDAWgBTBgHRzgldf82B7KpYd+3bFKXLb6zAPBgNVHRMB
Af8EBTADAQH/MA8GA1UdEQQIMAaHBH8AAAEwCgYIKoZIzj0EAwIDSQAwRgIhAJoJ
WET+xoXhk5znzrmHMD0Ytrn2mRNegopKLbirLLIuAiEAy75EVXc4yICZVkJmGfu8
nOjdbhd5B5pBwb8DjFJiUnI=
-----END CERTIFICATE-----`;

/** Starts a server that only this authority has certified. */
async function openServer() {
  const server = createServer({ key, cert }, (_request, response) => response.end()).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { createSecureContext } = tls;
  onTestFinished(() => {
    server.close();
    Object.assign(tls, { createSecureContext });
  });
  return `https://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test('all connections trust the authorities of the system, which are read for the first', async () => {
  const url = await openServer();
  await expect(fetch(url)).rejects.toThrow();

  const readAuthorities = vi.fn(() => [cert]);
  trustSystem(readAuthorities);
  expect(readAuthorities).not.toHaveBeenCalled();
  expect((await fetch(url)).status).toBe(200);
  const [response] = await once(get(url, { agent: false }), 'response');
  expect(response.resume().statusCode).toBe(200);
  expect(readAuthorities).toHaveBeenCalledOnce();
});

test('an older Node.js trusts those of its variable, too, and goes on if it names no file', async () => {
  const url = await openServer();
  const folder = mkdtempSync(join(tmpdir(), 'vorn-authorities-'));
  const { getCACertificates } = tls as { getCACertificates?: unknown };
  Object.assign(tls, { getCACertificates: undefined });
  onTestFinished(() => {
    Object.assign(tls, { getCACertificates });
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true });
  });
  const { createSecureContext } = tls;
  vi.stubEnv('NODE_EXTRA_CA_CERTS', folder);
  trustSystem();
  await expect(fetch(url)).rejects.toMatchObject({ cause: { code: 'DEPTH_ZERO_SELF_SIGNED_CERT' } });

  const file = join(folder, 'company.pem');
  writeFileSync(file, cert);
  vi.stubEnv('NODE_EXTRA_CA_CERTS', file);
  Object.assign(tls, { createSecureContext });
  trustSystem();
  expect((await fetch(url)).status).toBe(200);
});
