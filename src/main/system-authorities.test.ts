import { once } from 'node:events';
import { createServer, get } from 'node:https';
import type { AddressInfo } from 'node:net';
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

test('all connections trust the authorities of the system, which are read for the first', async () => {
  const server = createServer({ key, cert }, (_request, response) => response.end()).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { createSecureContext } = tls;
  onTestFinished(() => {
    server.close();
    Object.assign(tls, { createSecureContext });
  });
  const url = `https://127.0.0.1:${(server.address() as AddressInfo).port}`;
  await expect(fetch(url)).rejects.toThrow();

  const readAuthorities = vi.fn(() => [cert]);
  trustSystem(readAuthorities);
  expect(readAuthorities).not.toHaveBeenCalled();
  expect((await fetch(url)).status).toBe(200);
  const [response] = await once(get(url, { agent: false }), 'response');
  expect(response.resume().statusCode).toBe(200);
  expect(readAuthorities).toHaveBeenCalledOnce();
});
