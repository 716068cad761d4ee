import { idOf, testThread, timeOf } from '@vorn/client-core/threads/test-threads';
import { HttpError } from '@vorn/gateway-api/http-error';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { loadMarkdown } from '../markdown/markdown-view';
import { useStore } from '../store/app-store';
import { fileStore } from '../store/files/file-store';
import { openTestWindow } from '../store/test-window';
import { TabContent } from './tab-views';
import '../styles/app.css';

const THREAD = idOf(1);

/** Shows a note in the panel beside thread 1. The gateway has these notes, or fails with `status` if that isn't 0. */
async function showNote(path: string, notes: Record<string, string>, status = 0) {
  await loadMarkdown();
  const gateway = { status };
  openTestWindow({
    store: useStore,
    threads: [testThread(1, 0)],
    answer(call) {
      const [, own = ''] = call.path.split('/api/memory/notes/');
      if (gateway.status || notes[own] === undefined) throw new HttpError(gateway.status || 404, null, null);
      const facts = {
        project_id: null,
        description: 'For the office',
        tags: ['tides'],
        cues: ['low water'],
        links: [],
      };
      const times = { created_at: timeOf(0), updated_at: timeOf(90 * 86_400) };
      return { note: { path: own, ...facts, ...times, content: notes[own] } };
    },
  });
  onTestFinished(() => fileStore().clear());
  await render(
    <div className="flex h-[500px] w-[400px] flex-col">
      <TabContent threadId={THREAD} tab={{ id: 'tab', label: '', content: { kind: 'memoryNote', path } }} isActive />
    </div>,
  );
  return { notes, gateway };
}

test('a note shows without its data', async () => {
  await showNote('harbour/tides.md', { 'harbour/tides.md': '---\ntags: [tides]\n---\nAsk Ines.' });
  await expect.element(page.getByRole('heading', { name: 'tides' })).toBeVisible();
  await expect.element(page.getByText(/^Created .* · Updated .*$/)).toBeVisible();
  await expect.element(page.getByText('Ask Ines.')).toBeVisible();
  expect(page.getByText('tags:').query()).toBeNull();
});

test('a note stays while it can not be read anew, and goes when it is deleted', async () => {
  const { notes, gateway } = await showNote('a.md', { 'a.md': 'First text' });
  await expect.element(page.getByText('First text')).toBeVisible();
  const refresh = page.getByRole('button', { name: 'Refresh' });
  gateway.status = 503;
  await refresh.click();
  await expect.element(page.getByText("Couldn't refresh — showing a cached copy.")).toBeVisible();
  await expect.element(page.getByText('First text')).toBeVisible();
  gateway.status = 0;
  notes['a.md'] = 'Second text';
  await refresh.click();
  await expect.element(page.getByText('Second text')).toBeVisible();
  expect(page.getByText("Couldn't refresh").query()).toBeNull();
  delete notes['a.md'];
  await refresh.click();
  await expect.element(page.getByText("This note doesn't exist — it may have been deleted.")).toBeVisible();
  gateway.status = 503;
  await refresh.click();
  await expect.element(page.getByText("Couldn't refresh — showing a cached copy.")).toBeVisible();
});

test('a note that could not be read can be asked for again', async () => {
  const { gateway } = await showNote('a.md', { 'a.md': 'The text' }, 503);
  await expect.element(page.getByText("Couldn't reach the server.")).toBeVisible();
  gateway.status = 0;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('The text')).toBeVisible();
});
