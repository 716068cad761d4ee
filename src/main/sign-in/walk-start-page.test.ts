import { randomBytes } from 'node:crypto';
import { startGateway } from '@vorn/gateway/start-gateway';
import { systemClock } from '@vorn/gateway-api/clock';
import { setLocalGatewayPort } from '@vorn/gateway-api/environments';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { proveOwner } from '../local-gateway';
import { SignIn } from './sign-in';
import { walkStartPage } from './walk-start-page';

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
    openBrowser: async (url) => signIn.handleCallback(await walkStartPage(proveOwner(url, gateway.port))),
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
