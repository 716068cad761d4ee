/*
 * Checks that what belongs to the gateway's owner stays closed to others: the control addresses,
 * the start page of a sign-in, the key file and pages opened by another account. The refusals are
 * mostly paired with a success, which shows that the address itself was good.
 */
import { execFile } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { keyFile } from './owner-key.mjs';
import { startGateway } from './start-gateway';
import { askForCode, openGateway, startPage, TestClient } from './test-client';

test.each([
  ['POST', '/_faults', { match: '.' }],
  ['DELETE', '/_faults'],
  ['POST', '/_devices', { device: 'worker' }],
  ['DELETE', '/_devices'],
  ['POST', '/_occasions', { promoHours: 30 }],
  ['POST', '/_agent', { threadId: crypto.randomUUID(), scenario: 'look' }],
])('%s %s is refused without the key', async (method, path, body?: object) => {
  const url = await openGateway();
  const refused = async (headers?: HeadersInit) =>
    (await fetch(url + path, { method, headers, body: body && JSON.stringify(body) })).status;
  // One request has no key and the other a wrong one. Both get the same answer.
  expect(await refused()).toBe(403);
  expect(await refused({ authorization: 'Bearer guessed' })).toBe(403);
});

test('a start page opens once, for the sign-in that it was made for', async () => {
  const url = await openGateway();
  const open = async (address: string) => (await fetch(address)).status;
  const address = startPage(url, crypto.randomUUID(), 'one');
  // Cuts off the proof, which stands last in the address.
  expect(await open(address.replace(/&proof=.*/, ''))).toBe(403);
  // The proof is kept but the challenge changed, so a proof can't be carried over to another
  // sign-in. Neither refusal uses up the page, as the next line needs it.
  expect(await open(address.replace('challenge=one', 'challenge=other'))).toBe(403);
  expect(await open(address)).toBe(200);
  expect(await open(address)).toBe(403);
  expect((await askForCode(url)).code).toBeTruthy();
});

test('the key is for the owner’s eyes, and ends with the gateway', async () => {
  const { port, close } = await startGateway({ port: 0, data: 'memory' });
  // The mask keeps the bits for group and others: 0o600 gives 0, but 0o644 would give 0o044.
  // Windows has no such bits.
  if (process.platform !== 'win32') expect(statSync(keyFile(port)).mode & 0o077).toBe(0);
  await close();
  expect(existsSync(keyFile(port))).toBe(false);
});

/**
 * Only root may start a process under another user id, which the next test does.
 */
const isRoot = process.platform === 'linux' && process.getuid?.() === 0;

test.runIf(isRoot)('another account can’t open what the browser opens, though it reads the address', async () => {
  const client = await TestClient.signIn(await openGateway());
  const { url } = (await client.call('POST', '/api/billing/portal')).body;
  const open = `fetch(${JSON.stringify(url)}).then(({ status }) => console.log(status))`;
  // The request comes from a child process, because the account that makes it is what counts. It
  // runs in `/`, a folder that any account can enter.
  const statusFor = async (uid: number) =>
    Number((await promisify(execFile)(process.execPath, ['-e', open], { uid, cwd: '/' })).stdout);
  // The stranger goes first, so the owner's success also shows that the refused attempt didn't use
  // up the address.
  expect(await statusFor(65534)).toBe(403);
  expect(await statusFor(0)).toBe(200);
});
