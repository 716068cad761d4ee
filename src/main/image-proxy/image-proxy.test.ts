import { expect, test, vi } from 'vitest';
import { keepImages } from './image-proxy';

test('keeps the answers that were used last, failures included', async () => {
  const fetch = vi.fn(async (key: string) => (key === 'a' ? null : key));
  const image = keepImages(fetch);
  expect(await Promise.all([image('a'), image('a')])).toEqual([null, null]);
  for (let key = 1; key < 512; key++) await image(String(key));
  await image('a');
  expect(fetch).toHaveBeenCalledTimes(512);

  await image('one more'); // drops "1" from the cache
  await image('a');
  expect(fetch).toHaveBeenCalledTimes(513);
  await image('1');
  expect(fetch).toHaveBeenCalledTimes(514);
});
