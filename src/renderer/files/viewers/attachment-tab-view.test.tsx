import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SidePanelBody } from '../../side-panel/side-panel-body';
import { useStore } from '../../store/app-store';
import { fileStore } from '../../store/files/file-store';
import { selectSidePanelForThread } from '../../store/side-panel/side-panel-slice';
import { openTestWindow } from '../../store/test-window';
import '../../styles/app.css';

/** An SVG would open a frame that draws, which takes the keys from the test. */
const PICTURE = 'GIF89a\x01\0\x01\0\0\0\0,\0\0\0\0\x01\0\x01\0\0\x02\x02D\x01\0;';

interface StoredFile {
  type: string;
  content: string;
}

/** Renders the panel beside a thread that has these attachments. */
async function showPanel(files: Record<string, StoredFile>) {
  const names = Object.keys(files);
  const blobIdOf = (name: string) => idOf(names.indexOf(name) + 100);
  const fetchPage = globalThis.fetch;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const url = input instanceof Request ? input.url : String(input);
    if (!url.includes('/api/blobs/')) return fetchPage(input, init);
    const file = files[names.find((name) => url.endsWith(blobIdOf(name))) ?? ''];
    if (!file) return new Response('{}', { status: 404 });
    return new Response(file.content, { headers: { 'content-type': file.type } });
  });
  const list = names.map((name) => {
    const { type, content } = files[name] as StoredFile;
    return {
      blob_id: blobIdOf(name),
      name,
      mime_type: type,
      byte_size: content.length,
      url: '',
      created_at: '2026-05-01T10:00:00Z',
    };
  });
  const { app } = openTestWindow({
    store: useStore,
    threads: [testThread(1, 0)],
    answer: ({ path }) => (path.endsWith('/blobs') ? list : []),
  });
  const { unmount } = await render(
    <div data-side-panel="" className="flex h-[480px] w-100 flex-col">
      <SidePanelBody threadId={idOf(1)} />
    </div>,
  );
  onTestFinished(async () => {
    await unmount();
    fileStore().clear();
    vi.restoreAllMocks();
  });
  const panel = () => selectSidePanelForThread(app(), idOf(1));
  return {
    open: (name: string, mimeType = files[name]?.type ?? '') =>
      app().revealSidePanelTab(idOf(1), { kind: 'blob', blobId: blobIdOf(name), name, mimeType }, name),
    tabs: () => panel().tabs.map(({ label }) => label),
    shown: () => panel().tabs.find(({ id }) => id === panel().activeTabId)?.label,
  };
}

// Comes first: a frame that begins to draw a picture would take the focus from the frame in which this test runs.
test('arrow keys scroll a text', async () => {
  const { open, shown } = await showPanel({
    a: { type: 'text/plain', content: 'line\n'.repeat(200) },
    b: { type: 'text/plain', content: '' },
  });
  open('a');
  await expect.element(page.getByText('1 / 2')).toBeVisible();
  await expect.poll(() => document.activeElement?.matches('[data-key-scroller]')).toBe(true);
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(() => document.activeElement?.scrollTop).toBeGreaterThan(0);
  expect(shown()).toBe('a');
});

test('arrow keys lead from picture to picture, in the same tab unless another one shows it', async () => {
  const picture = { type: 'image/gif', content: PICTURE };
  const { open, tabs, shown } = await showPanel({ a: picture, b: picture, c: picture });
  open('c');
  open('a');
  await expect.element(page.getByText('1 / 3')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Previous attachment' })).toBeDisabled();
  await userEvent.keyboard('{ArrowUp}{Shift>}{ArrowDown}{/Shift}');
  expect(shown()).toBe('a');
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByText('2 / 3')).toBeVisible();
  expect(tabs()).toEqual(['c', 'b']);
  await userEvent.keyboard('{ArrowRight}');
  await expect.poll(shown).toBe('c');
  expect(tabs()).toEqual(['c', 'b']);
});

test.each([
  { name: 'just short enough', content: 'é'.repeat(200_000), shows: /^é/ },
  { name: 'too many bytes', content: '€'.repeat(133_334), shows: 'Preview truncated.' },
  { name: 'too many characters', content: 'a'.repeat(200_001), shows: 'Preview truncated.' },
  { name: 'no text after all', content: 'a\0b', shows: '3 B — text/plain' },
  { name: 'not known before', content: 'a\0b', mimeType: '', shows: '3 B — no preview for this file type.' },
  { name: 'no picture after all', type: 'image/png', content: 'text', shows: '4 B — image/png' },
  { name: 'no document after all', type: 'application/pdf', content: 'text', shows: "Couldn't read this PDF." },
])('an attachment that is $name', async ({ name, type = 'text/plain', content, mimeType, shows }) => {
  const { open } = await showPanel({ [name]: { type, content } });
  open(name, mimeType);
  await expect.element(page.getByText(shows).first()).toBeVisible();
  const isCut = page.getByText('Preview truncated.').elements().length > 0;
  expect(isCut).toBe(shows === 'Preview truncated.');
});

test('an attachment that is gone', async () => {
  const { open } = await showPanel({});
  open('lost.txt');
  await expect.element(page.getByText("Couldn't load this attachment.")).toBeVisible();
});
