import type { PkceLoginResult } from '@vorn/shared/bridge';
import { expect, test, vi } from 'vitest';
import { Bridge } from './bridge';
import { FakeShell } from './fake-shell';
import { type RequestServices, setupIPC } from './requests';

async function beginSignIn() {
  const shell = new FakeShell();
  const page = await shell.createWindow({ path: '/' });
  const other = await shell.createWindow({ path: '/' });
  let end = (_: PkceLoginResult) => {};
  const signIn = {
    login: () => new Promise<PkceLoginResult>((resolve) => (end = resolve)),
    cancel: vi.fn(() => end({ success: false, error: 'Cancelled' })),
  };
  setupIPC(new Bridge(shell), { signIn } as unknown as RequestServices);
  const answer = shell.call(page, 'pkceLogin', 'https://gateway');
  return { shell, page, other, signIn, answer, succeed: () => end({ success: true }) };
}

test('a sign-in outlives its page, for the next one to find, until somebody begins another', async () => {
  const { shell, page, other, signIn } = await beginSignIn();
  const signInAgain = () => void shell.call(other, 'pkceLogin', 'https://gateway');
  signInAgain();
  expect(signIn.cancel).not.toHaveBeenCalled();
  await page.reload();
  expect(signIn.cancel).not.toHaveBeenCalled();
  signInAgain();
  expect(signIn.cancel).toHaveBeenCalledTimes(1);
  expect(page.focused).toBe(false);
});

test('a sign-in leads back to the window where it began', async () => {
  const { page, answer, succeed } = await beginSignIn();
  succeed();
  await answer;
  expect(page.focused).toBe(true);
});

test('the keyring may ask for its password only where a sign-in is stored, or when the sign-in screen is there', async () => {
  const shell = new FakeShell();
  const page = await shell.createWindow({ path: '/' });
  const openSecrets = vi.fn(() => new Promise(() => {})); // the user hasn't answered yet
  let isStored = false;
  const services = { openSecrets, hasAuthToken: () => isStored };
  setupIPC(new Bridge(shell), services as unknown as RequestServices);
  expect(await shell.call(page, 'getAuthToken')).toBeNull();
  expect(openSecrets).not.toHaveBeenCalled();

  void shell.call(page, 'getSecureStorageStatus');
  expect(openSecrets).toHaveBeenCalledTimes(1);
  isStored = true;
  void shell.call(page, 'getAuthToken');
  expect(openSecrets).toHaveBeenCalledTimes(2);
});
