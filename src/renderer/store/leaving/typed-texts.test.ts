import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { expect, test, vi } from 'vitest';
import { useStore } from '../app-store';
import { discardDraft, updateDraft } from '../files/drafts';
import { acquireSession, closeAllSessions, getSession } from '../files/editing/editor-sessions';
import { openTestWindow } from '../test-window';
import { bringBackTyped, fetchTyped, keepTypedTexts } from './typed-texts';
import { unsavedWork } from './unsaved-work';

const FILE = 'here:/home/ada/notes.txt';

/** What the main process has. */
let kept = '';

vi.stubGlobal('desktopBridge', {
  keepTyped(typed: string) {
    kept = typed;
  },
});
keepTypedTexts(useStore);

/** Opens a window after the last one has crashed. */
async function open(sidebarScopeKey = 'ada::local') {
  const left = kept;
  const { app, setApp } = openTestWindow({ store: useStore, threads: [testThread(1, 1, { title: 'Ferries' })] });
  closeAllSessions();
  discardDraft('new');
  setApp({ sidebarScopeKey });
  vi.stubGlobal('desktopBridge', { ...desktopBridge, takeTyped: async () => (left ? [left] : []) });
  await fetchTyped();
  bringBackTyped(setApp, app);
  return app;
}

test('all that was typed is back in its place after a crash, for the same user alone', async () => {
  const app = await open();
  app().setInputDraft(`thread:${idOf(1)}`, 'Which ferry?');
  app().setInputDraft(`newThread:${app().tabs[0]?.id}`, 'And back?');
  app().setInputDraft('newThread:of a closed tab', 'Never mind');
  app().setUnsavedText('description:p1', { text: 'All ferries', known: ['All'], state: 'saving' });
  app().setUnsavedText('newTask:', { text: 'Book', known: [''], state: 'draft' });
  updateDraft('new', { name: 'ports.txt', text: 'Oban' });
  acquireSession(FILE, 'here', '/home/ada/notes.txt', 'Ferries', false).edit('Ferries and trains');
  const before = unsavedWork();
  expect(before).toHaveLength(6);
  await vi.waitFor(() => expect(kept).toContain('Ferries and trains'));

  const after = await open();
  expect(unsavedWork().map(({ text }) => text)).toEqual(before.map(({ text }) => text));
  expect(after().inputDraft('home')).toBe('And back?');
  expect(after().unsavedTexts['description:p1']).toEqual({ text: 'All ferries', known: ['All'], state: 'failed' });
  expect(getSession(FILE)?.getSnapshot()).toMatchObject({ buffer: 'Ferries and trains', saveState: 'dirty' });

  await open('bea::local');
  expect(unsavedWork()).toEqual([]);
});

test('nothing is kept of what is saved or taken back', async () => {
  kept = '';
  const app = await open();
  app().setInputDraft('home', 'Which ferry?');
  await vi.waitFor(() => expect(kept).toContain('Which ferry?'));
  app().setInputDraft('home', '');
  await vi.waitFor(() => expect(kept).toBe(''));
});
