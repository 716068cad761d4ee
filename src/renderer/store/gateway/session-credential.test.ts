import { expect, test } from 'vitest';
import { createSessionCredential } from './session-credential';

test('tells of every other token, once', async () => {
  const stored = [null, 'a', 'a', null];
  const heard: (string | null)[] = [];
  const credential = createSessionCredential({ read: async () => stored.shift() ?? null });
  const stop = credential.subscribe((token) => heard.push(token));
  for (const expected of [...stored]) expect(await credential.refresh()).toBe(expected);
  stop();
  credential.adopt('b');
  expect(heard).toEqual(['a', null]);
  expect(credential.current()).toBe('b');
});

test('a sign-out is not undone by a token that was being read', async () => {
  const credential = createSessionCredential({ read: async () => 'old' });
  credential.adopt('old');
  const refresh = credential.refresh();
  credential.adopt(null);
  expect(await refresh).toBeNull();
  expect(credential.current()).toBeNull();
});

test('a token that cannot be read leaves the one that is known', async () => {
  const credential = createSessionCredential({ read: () => Promise.reject(new Error('locked')) });
  credential.adopt('a');
  await expect(credential.refresh()).rejects.toThrow('locked');
  expect(credential.current()).toBe('a');
});
