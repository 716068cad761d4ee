/*
 * Follows a sign-in from the code in the browser to the token and the calls made with it, and
 * checks which links lead back to the application. Each test signs in at a gateway that it opens
 * for itself.
 */
import { expect, test } from 'vitest';
import { askForCode, openGateway, send, startPage, TestClient } from './test-client';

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
  // Each of these two mixes a fresh code with one part of the first proof, so only the verifier or
  // the device is wrong. The first code stays unused until its own exchange below.
  expect(await exchange({ ...(await askForCode(url)), verifier: proof.verifier })).toMatchObject(refused);
  expect(await exchange({ ...(await askForCode(url)), device_id: proof.device_id })).toMatchObject(refused);
  expect(await exchange(proof)).toMatchObject({ status: 200 });
  expect(await exchange(proof)).toMatchObject(refused);
});

test.each([
  ['vorn://callback', true],
  ['vorn-dev://callback', true],
  ['vorn-dev://callback/elsewhere', false],
  ['vorn://callback://elsewhere', false],
  ['another://callback', false],
  ['https://example.com', false],
])('a code for %s: %s', async (callback, isSent) => {
  const { status, body } = await send(startPage(await openGateway(), crypto.randomUUID(), 'x', callback), 'GET');
  expect(status).toBe(isSent ? 200 : 400);
  expect(JSON.stringify(body).includes(`${callback}?code=`)).toBe(isSent);
});

test.each([
  ['vorn-dev', 'vorn-dev://billing/complete'],
  ['vorn', 'vorn://billing/complete'],
  ['https', 'vorn://billing/complete'],
])('what %s begins in the browser leads back to %s', async (scheme, link) => {
  const url = await openGateway();
  const { token } = await TestClient.signIn(url);
  const headers = { authorization: `Bearer ${token}`, 'x-vorn-desktop-scheme': scheme };
  const { body } = await send(`${url}/api/billing/portal`, 'POST', undefined, { headers });
  // The redirect isn't followed, since `fetch` can't open such a link and its address is what the
  // test needs.
  const chosen = await fetch(body.url, { method: 'POST', body: 'choice=free', redirect: 'manual' });
  expect(chosen.headers.get('location')).toBe(link);
});
