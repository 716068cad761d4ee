import { afterEach, expect, test, vi } from 'vitest';
import { containsSecret } from './contains-secret';

const token = ['ghp', 'q7RxT2mWz9KbV4nLc8Yd'.repeat(2).slice(0, 36)].join('_');

afterEach(() => void vi.useRealTimers());

test('texts are told apart, also when they are scanned at the same time', async () => {
  const texts = ['Good morning', token, 'Good evening', `And now\n${token}`];
  expect(await Promise.all(texts.map(containsSecret))).toEqual([false, true, false, true]);
});

test('a short message has its answer before the next key, though the rules are still being loaded', async () => {
  const nextKey = new Promise((pressed) => setTimeout(pressed, 0, 'pressed'));
  expect(await Promise.race([containsSecret('Yes, go on'), nextKey])).toBe(false);
});

test('a scan that takes too long is given up, and the next text gets its answer', async () => {
  const terminate = vi.spyOn(Worker.prototype, 'terminate');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const slow = containsSecret('\n'.repeat(1_000_000) + token);
  vi.advanceTimersByTime(10_000);
  await expect(slow).rejects.toThrow('too long');
  expect(terminate).toHaveBeenCalledOnce();
  expect(await containsSecret(token)).toBe(true);
});
