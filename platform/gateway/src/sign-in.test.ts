import { expect, test } from 'vitest';
import { askForCode, openGateway, send, TestClient } from './test-client';

test('the token from a sign-in says who calls, and from which device', async () => {
  const client = await TestClient.signIn(await openGateway());
  const session = await client.call('GET', '/api/session');
  expect(session.body).toMatchObject({ user: { name: 'Robin Maas' }, client: {} });
  const connected = await client.connect('/ws/notifications').until(({ type }) => type === 'connected');
  expect(connected).toMatchObject({ user_id: session.body.user.id, device_id: client.deviceId });
});

test('a code buys one token, for the application that asked for it', async () => {
  const url = await openGateway();
  const exchange = (proof: object) => send(`${url}/auth/exchange`, 'POST', proof);
  const refused = { status: 400, body: { detail: { code: 'INVALID_CODE', retryable: false } } };

  const proof = await askForCode(url);
  expect(await exchange({ ...(await askForCode(url)), verifier: proof.verifier })).toMatchObject(refused);
  expect(await exchange({ ...(await askForCode(url)), device_id: proof.device_id })).toMatchObject(refused);
  expect(await exchange(proof)).toMatchObject({ status: 200 });
  expect(await exchange(proof)).toMatchObject(refused);
});

test('a code is sent to the application alone', async () => {
  const query = new URLSearchParams({
    device_id: crypto.randomUUID(),
    challenge: 'x',
    callback: 'https://example.com',
  });
  expect(await send(`${await openGateway()}/auth/start?${query}`, 'GET')).toMatchObject({ status: 400 });
});
