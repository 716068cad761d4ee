import { expect, test, vi } from 'vitest';
import { Bridge } from './bridge';
import { FakeShell } from './fake-shell';
import { answerRequests, type RequestServices } from './requests';

test('a sign-in ends with the page that began it, so that the next page can begin another', async () => {
  const shell = new FakeShell();
  const page = await shell.createWindow({ path: '/' });
  const other = await shell.createWindow({ path: '/' });
  let end = () => {};
  const signIn = { login: () => new Promise<void>((resolve) => (end = resolve)), cancel: vi.fn(() => end()) };
  answerRequests(new Bridge(shell), { signIn } as unknown as RequestServices);

  const answer = shell.call(page, 'pkceLogin', 'https://gateway');
  await other.reload();
  expect(signIn.cancel).not.toHaveBeenCalled();
  await page.reload();
  await answer;
  await page.close();
  expect(signIn.cancel).toHaveBeenCalledTimes(1);
});
