import { expect, test, vi } from 'vitest';
import { Bridge } from './bridge';
import { FakeShell } from './fake-shell';
import { answerRequests, type RequestServices } from './requests';

test('the keyring may ask for its password only where a sign-in is stored, or when the sign-in screen is there', async () => {
  const shell = new FakeShell();
  const page = await shell.createWindow({ path: '/' });
  const openSecrets = vi.fn(() => new Promise(() => {})); // the user hasn't answered yet
  let isStored = false;
  const services = { openSecrets, hasAuthToken: () => isStored };
  answerRequests(new Bridge(shell), services as unknown as RequestServices);
  expect(await shell.call(page, 'getAuthToken')).toBeNull();
  expect(openSecrets).not.toHaveBeenCalled();

  void shell.call(page, 'getSecureStorageStatus');
  expect(openSecrets).toHaveBeenCalledTimes(1);
  isStored = true;
  void shell.call(page, 'getAuthToken');
  expect(openSecrets).toHaveBeenCalledTimes(2);
});
