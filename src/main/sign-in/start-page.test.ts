import { randomBytes } from 'node:crypto';
import { startGateway } from '@vorn/gateway/start-gateway';
import { systemClock } from '@vorn/gateway-api/clock';
import { setLocalGatewayPort } from '@vorn/gateway-api/environments';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { proveOwner } from '../local-gateway';
import { SignIn } from './sign-in';
import { showStartPage, walkStartPage } from './start-page';

let gateway: Awaited<ReturnType<typeof startGateway>>;

beforeAll(async () => {
  gateway = await startGateway({ port: 0, data: 'memory' });
  setLocalGatewayPort(gateway.port);
});
afterAll(() => gateway.close());

test('the local gateway’s start page leads to a token that it accepts', async () => {
  const tokens: string[] = [];
  const signIn: SignIn = new SignIn({
    clock: systemClock,
    fetch,
    randomBytes,
    openStartPage: async (url) => signIn.handleCallback(await walkStartPage(proveOwner(url, gateway.port))),
    openSecrets: async () => ({
      readDeviceId: () => 'd3b07384-d9a0-4c9b-8f9b-0242ac130003',
      writeAuthToken: (token) => void tokens.push(token),
    }),
    hostname: 'desk',
    platform: 'linux',
    clientVersion: '1.0.0+abc',
  });
  expect(await signIn.login(gateway.url)).toEqual({ success: true });

  const session = await fetch(`${gateway.url}/api/session`, { headers: { authorization: `Bearer ${tokens[0]}` } });
  expect(session.status).toBe(200);
});

test('a gateway elsewhere hears nothing of the local one’s key', () => {
  const address = `https://gateway.example:${gateway.port}/auth/start?challenge=x`;
  expect(proveOwner(address, gateway.port)).toBe(address);
});

test('without a browser the link is printed, on one line', async () => {
  const print = vi.spyOn(console, 'warn').mockReturnValue();
  await showStartPage('http://127.0.0.1/auth/start', async () => {
    throw new Error('no display');
  });
  expect(print.mock.calls).toEqual([[expect.stringMatching(/^.*no display.* http:\/\/127\.0\.0\.1\/auth\/start$/)]]);
});
