import { expect, test } from 'vitest';
import { createSessionCredential } from './session-credential';

test('tells of every other token, once', () => {
  const heard: (string | null)[] = [];
  const credential = createSessionCredential();
  const stop = credential.subscribe((token) => heard.push(token));
  for (const token of [null, 'a', 'a', null]) credential.adopt(token);
  stop();
  credential.adopt('b');
  expect(heard).toEqual(['a', null]);
  expect(credential.current()).toBe('b');
});
