import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { MarkdownSourcesContext, nowhere } from '../../store/markdown-context';
import { Favicon } from './favicon';
import { imageStoreFor } from './remote-images';
import { useFaviconsReady } from './use-favicons-ready';

const ICON = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>';

test('asks once for each image, and keeps those that were used last', async () => {
  const fetchImage = vi.fn(async (key: string) => {
    if (key === 'refused') throw new Error('no');
    return key === 'empty' ? '' : key;
  });
  const store = imageStoreFor(fetchImage);
  expect(await Promise.all(['a', 'a', 'refused', 'empty'].map(store.resolve))).toEqual(['a', 'a', null, null]);
  expect(fetchImage).toHaveBeenCalledTimes(3);
  for (let count = 0; count < 253; count++) await store.resolve(`${count}`);
  await store.resolve('a');
  await store.resolve('one too many');
  fetchImage.mockClear();
  for (const key of ['a', 'empty', 'refused']) await store.resolve(key);
  expect(fetchImage.mock.calls).toEqual([['refused']]);
});

test('shows the letter of a site until its icon is there, and when that cannot be drawn', async () => {
  const getFavicon = vi.fn(async (host: string) => (host === 'broken.org' ? 'data:image/png,no' : ICON));
  const icons = (url: string) => (
    <MarkdownSourcesContext value={{ ...nowhere, getFavicon }}>
      <Favicon url={url} size={16} />
    </MarkdownSourcesContext>
  );
  const { container, rerender } = await render(icons('https://www.tides.org/today'));
  await expect.poll(() => container.querySelector('img')?.src).toBe(ICON);
  expect(getFavicon).toHaveBeenCalledExactlyOnceWith('tides.org');
  await rerender(icons('https://broken.org'));
  await expect.poll(() => container.querySelector('[data-letter]')?.getAttribute('data-letter')).toBe('B');
  await rerender(icons('https://tides.org'));
  expect(container.querySelector('img')?.src).toBe(ICON);
});

function Ready({ urls, timeoutMs }: { urls: string[]; timeoutMs?: number }) {
  return String(useFaviconsReady(urls, timeoutMs));
}

test('waits for the icons of a row, but not for long', async () => {
  const answers = new Map<string, (icon: string) => void>();
  const getFavicon = (host: string) => new Promise<string>((resolve) => answers.set(host, resolve));
  const row = (urls: string[], timeoutMs?: number) => (
    <MarkdownSourcesContext value={{ ...nowhere, getFavicon }}>
      <Ready urls={urls} timeoutMs={timeoutMs} />
    </MarkdownSourcesContext>
  );
  const { container, rerender } = await render(row([]));
  expect(container.textContent).toBe('true');
  await rerender(row(['https://a.org', 'https://b.org'], 60_000));
  answers.get('a.org')?.(ICON);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(container.textContent).toBe('false');
  answers.get('b.org')?.(ICON);
  await expect.poll(() => container.textContent).toBe('true');
  await rerender(row(['https://never.org'], 30));
  expect(container.textContent).toBe('false');
  await expect.poll(() => container.textContent).toBe('true');
});
