import { testThread } from '@vorn/client-core/threads/test-threads';
import { expect, test } from 'vitest';
import { useStore } from '../../../store/app-store';
import { HOME } from '../../../store/navigation/pages';
import { openTestWindow } from '../../../store/test-window';
import { startTodoThread } from './start-todo-thread';

const thread = { ...testThread(1, 1), workspaceId: 'pier' };
const todo = { id: 'a', text: 'Order [scanners](https://a.example)', source: 'user', bucket: 'active', pinned: false };

/** Opens Home above a tab. There is a task that came from a thread, and a draft in the composer. */
async function openHome({ workspaceScopedTabs = false, above = '' }) {
  const window = openTestWindow({
    store: useStore,
    workspaceScopedTabs,
    threads: [thread],
    answer: ({ method }) =>
      method === 'GET' ? { briefing: { lede: '', todos: [{ ...todo, taskId: thread.id }] } } : { task_id: 'b' },
  });
  const { app, domain, calls } = window;
  if (above) app().openPage({ type: 'thread', id: above });
  app().openPage(HOME);
  app().setInputDraft('home', 'A draft');
  app().addTextAttachment('home', 'A file');
  await domain().fetchBriefing();
  const [task] = domain().briefing?.todos ?? [];
  return {
    ...window,
    start: async (note = '') => task && startTodoThread(task, note),
    sent: () => calls.filter(({ path }) => path === '/api/tasks').at(-1)?.body,
    /** Returns what covers the tabs, if anything does, and what each tab shows. */
    look: () => [app().appView?.type, ...app().tabs.map(({ page }) => (page.type === 'thread' ? page.id : 'draft'))],
  };
}

test.each([
  ['in the untouched tab behind Home', { above: '', workspaceScopedTabs: false }, (started: string) => [started]],
  [
    'beside the tab of another thread',
    { above: thread.id, workspaceScopedTabs: false },
    (started: string) => [thread.id, started],
  ],
  ['in a workspace of its own', { above: thread.id, workspaceScopedTabs: true }, (started: string) => [started]],
])('a thread about a task opens %s, and Home keeps its draft', async (_, options, expected) => {
  const { app, start, sent, look } = await openHome(options);
  await start();
  const { currentThreadId, activeTabGroupKey } = app();
  expect(look()).toEqual([undefined, ...expected(currentThreadId ?? '')]);
  if (options.workspaceScopedTabs) expect(activeTabGroupKey).toBe(currentThreadId);
  expect(sent()).toMatchObject({ prompt: 'Order scanners', extra_todo_ids: ['a'], extra_task_ids: [thread.id] });
  expect(sent()).not.toHaveProperty('files');
  expect([app().inputDraft('home'), app().attachedFiles('home').length]).toEqual(['A draft', 1]);
});

test('whoever has left Home while a task was being saved stays where they are', async () => {
  const { app, start, sent, look } = await openHome({});
  const starting = start(' The note ');
  app().openPage({ type: 'inbox' });
  await starting;
  expect(look()).toEqual(['inbox', 'draft']);
  expect(sent()).toMatchObject({ prompt: 'The note' });
});
