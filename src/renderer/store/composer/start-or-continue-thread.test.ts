import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import { awaitedAnswer, refusal } from '@vorn/client-core/sending/test-sending';
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { threadIdFromComposerKey } from '@vorn/gateway-api/composer-key';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useStore } from '../app-store';
import { HOME } from '../navigation/pages';
import { NEW_WORKSPACE } from '../navigation/tab';
import { endSession } from '../session/running-session';
import { sessionStateDefaults } from '../sign-in/session-defaults';
import { openTestWindow } from '../test-window';
import { sendWritten, withWaiting } from './sent-messages';

vi.mock('./secrets/contains-secret', () => ({ containsSecret: async () => false }));

const notes = { id: 'notes', kind: 'paste', name: 'paste-1', text: 'Long notes' } as const;
const more = { ...notes, id: 'more', text: 'More notes' };
const settings = { type: 'settings', tab: 'models' } as const;

// Each refusal is logged.
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  useStore.setState(useStore.getInitialState());
});

/** Writes a message behind what stands in the composer's attachments, and presses Enter. Resolves once it has left. */
async function enter(slot: string, text: string, threadId: string | null = threadIdFromComposerKey(slot)) {
  const { setInputDraft, inputDraft } = useStore.getState();
  setInputDraft(slot, text);
  const isSent = sendWritten({ slot, threadId });
  await vi.waitFor(() => expect(inputDraft(slot)).toBe(''));
  return { isSent };
}

/** A window in which a thread was just sent from a draft tab or from Home. The gateway has not answered yet. */
async function startThread({ workspaceScopedTabs = false, fromHome = false, threadInTab = '' } = {}) {
  const created = awaitedAnswer();
  const window = openTestWindow({
    store: useStore,
    workspaceScopedTabs,
    threads: [testThread(1, 1)],
    answer({ method, path }) {
      if (method === 'POST' && path === '/api/tasks') return created.promise;
      if (method === 'POST' && path.endsWith('/messages')) throw refusal(404);
      return {};
    },
  });
  const { app, setApp } = window;
  window.setDomain({ notificationConnected: true });
  if (fromHome && threadInTab) app().openPage({ type: 'thread', id: threadInTab });
  setApp({ appView: fromHome ? HOME : null });
  setApp({ sidePanelOpen: true });
  const tabId = app().selectedTabId ?? '';
  const slot = fromHome ? 'home' : `newThread:${tabId}`;
  app().addAttachment(slot, notes);
  app().setPendingModelId(slot, 'opal');
  const { isSent: isCreated } = await enter(slot, 'Fix the build');
  return {
    ...window,
    tabId,
    slot,
    threadId: app().currentThreadId ?? '',
    draft: (key: string) => [
      app().inputDraft(key),
      ...app()
        .attachedFiles(key)
        .map(({ id }) => id),
    ],
    async refuse() {
      created.reject(refusal(402));
      expect(await isCreated).toBe(false);
    },
    async accept() {
      created.resolve({ task_id: app().currentThreadId });
      expect(await isCreated).toBe(true);
    },
  };
}

const slot = `thread:${idOf(1)}`;

/** A window with a thread whose agent works. Each message to it is answered by the test. */
function openBusyThread() {
  const answers: ReturnType<typeof awaitedAnswer>[] = [];
  const window = openTestWindow({
    store: useStore,
    threads: [testThread(1, 1, { status: 'running' })],
    answer({ method }) {
      if (method !== 'POST') return {};
      const answer = awaitedAnswer();
      answers.push(answer);
      return answer.promise;
    },
  });
  window.setDomain({ notificationConnected: true });
  const { app } = window;
  const draft = () => [
    app().inputDraft(slot),
    ...app()
      .attachedFiles(slot)
      .map(({ id }) => id),
  ];
  const emptied = () => {
    app().setInputDraft(slot, '');
    for (const { id } of app().attachedFiles(slot)) app().removeAttachedFile(slot, id);
  };
  return { ...window, answers, draft, emptied };
}

test('the window follows the user into the thread that they start', async () => {
  const { app, tabId, slot, threadId, accept, draft, calls } = await startThread({ fromHome: true });
  const sent = { appView: null, sidePanelOpen: false, selectedTabId: tabId };
  expect(app()).toMatchObject(sent);
  expect(app().currentTabPage()).toEqual({ type: 'thread', id: threadId });
  await accept();
  expect(app()).toMatchObject(sent);
  expect(draft(slot)).toEqual(['']);
  expect(calls.find(({ path }) => path === '/api/tasks')?.body).toMatchObject({
    prompt: 'Fix the build',
    files: [{ kind: 'paste', name: 'paste-1', text: 'Long notes' }],
  });
});

test.each([true, false])('who is refused a thread is back where they wrote it (Home: %s)', async (fromHome) => {
  const { app, tabId, slot, refuse, draft } = await startThread({ fromHome });
  await refuse();
  expect(app()).toMatchObject({
    appView: fromHome ? HOME : null,
    currentThreadId: null,
    sidePanelOpen: true,
    tabs: [{ id: tabId, page: { type: 'newThread' }, historyStack: [{ type: 'newThread' }] }],
  });
  expect(draft(slot)).toEqual(['Fix the build', 'notes']);
  expect(app().pendingModelId(slot)).toBe('opal');
});

test('Home has the thread behind it again that was there before', async () => {
  const { app, refuse } = await startThread({ fromHome: true, threadInTab: idOf(1) });
  await refuse();
  expect(app()).toMatchObject({ appView: HOME, currentThreadId: idOf(1) });
  expect(app().currentTabPage()).toEqual({ type: 'thread', id: idOf(1) });
});

test('what was written since stands behind what comes back', async () => {
  const { app, slot, threadId, refuse, draft } = await startThread({ fromHome: true });
  app().setInputDraft(slot, 'Another thing');
  app().setPendingModelId(slot, null);
  app().setInputDraft(`thread:${threadId}`, 'And the tests');
  app().addAttachment(`thread:${threadId}`, more);
  await refuse();
  expect(draft(slot)).toEqual(['Fix the build\n\nAnd the tests\n\nAnother thing', 'notes', 'more']);
  expect(draft(`thread:${threadId}`)).toEqual(['']);
  expect(app().pendingModelId(slot)).toBeNull();
});

test('a message to a thread that is then refused comes back where the thread began', async () => {
  const { slot, threadId, refuse, draft } = await startThread();
  const { isSent } = await enter(`thread:${threadId}`, 'And the tests');
  await refuse();
  expect(await isSent).toBe(false);
  expect(draft(slot)).toEqual(['Fix the build\n\nAnd the tests', 'notes']);
});

test('two threads from Home that are both refused leave no tab at a thread that does not exist', async () => {
  const { app, setApp, tabId, refuse, draft } = await startThread({ fromHome: true });
  setApp({ appView: HOME });
  const { isSent: isSecondCreated } = await enter('home', 'Write the notes');
  await refuse();
  expect(await isSecondCreated).toBe(false);
  expect(app()).toMatchObject({
    appView: HOME,
    currentThreadId: null,
    tabs: [{ id: tabId, page: { type: 'newThread' } }],
  });
  expect(draft('home')).toEqual(['Write the notes\n\nFix the build', 'notes']);
});

test('who has gone to a view stays there, with the draft behind it', async () => {
  const { app, tabId, slot, refuse, draft } = await startThread();
  app().openAppView(settings);
  await refuse();
  expect(app()).toMatchObject({ appView: settings, currentThreadId: null, sidePanelOpen: false });
  expect(app().tabs).toMatchObject([{ id: tabId, page: { type: 'newThread' } }]);
  expect(draft(slot)).toEqual(['Fix the build', 'notes']);
});

test('who has gone to another tab stays there, with the draft in its own', async () => {
  const { app, tabId, slot, refuse, draft } = await startThread();
  app().openPage({ type: 'thread', id: idOf(1) });
  await refuse();
  expect(app().currentThreadId).toBe(idOf(1));
  expect(app().tabs.map(({ page }) => page.type)).toEqual(['newThread', 'thread']);
  expect(app().tabs[0]?.id).toBe(tabId);
  expect(draft(slot)).toEqual(['Fix the build', 'notes']);
});

test.each([
  ['closed', (app: ReturnType<typeof openTestWindow>['app'], tabId: string) => app().closeTab(tabId)],
  [
    'at another thread',
    (app: ReturnType<typeof openTestWindow>['app']) => app().navigateCurrentTab({ type: 'thread', id: idOf(1) }),
  ],
])('the text of a tab that is %s comes back at Home', async (_, leave) => {
  const { app, tabId, slot, refuse, draft } = await startThread();
  app().setInputDraft('home', 'Another thing');
  leave(app, tabId);
  const { appView, selectedTabId, currentTabPage } = app();
  const page = currentTabPage();
  await refuse();
  expect(app()).toMatchObject({ appView, selectedTabId });
  expect(app().currentTabPage()).toEqual(page);
  expect(draft(slot)).toEqual(['']);
  expect(draft('home')).toEqual(['Fix the build\n\nAnother thing', 'notes']);
});

test('drafts of new workspaces have their group back when the thread that took it is refused', async () => {
  const { app, tabId, threadId, refuse } = await startThread({ workspaceScopedTabs: true });
  expect(app()).toMatchObject({ activeTabGroupKey: threadId, selectedWorkspaceId: threadId });
  app().openNewThreadTab();
  await refuse();
  expect(app()).toMatchObject({ activeTabGroupKey: NEW_WORKSPACE, selectedWorkspaceId: null, tabGroupsByKey: {} });
  expect(app().tabs.map(({ page }) => page)).toEqual([{ type: 'newThread' }, { type: 'newThread' }]);
  expect(app().tabs[0]?.id).toBe(tabId);
});

test.each([
  ['another workspace', idOf(1)],
  ['the drafts of new ones', NEW_WORKSPACE],
])('a refused thread leaves no group behind for who has gone to %s', async (_, key) => {
  const { app, tabId, refuse } = await startThread({ workspaceScopedTabs: true });
  app().switchWorkspace(key);
  const { selectedTabId } = app();
  await refuse();
  expect(app()).toMatchObject({ activeTabGroupKey: key, selectedTabId });
  const { tabs, tabGroupsByKey } = app();
  const drafts = key === NEW_WORKSPACE ? tabs : tabGroupsByKey[NEW_WORKSPACE]?.tabs;
  expect(drafts?.map(({ id }) => id)).toContain(tabId);
  expect(Object.keys(tabGroupsByKey)).toEqual(key === NEW_WORKSPACE ? [] : [NEW_WORKSPACE]);
});

test.each([
  ['The sign-in screen', null],
  ['The next user', 'grace::local'],
])('%s has nothing of what was written by a user who has signed out', async (_, sidebarScopeKey) => {
  const { app, setApp, threadId, refuse } = await startThread({ fromHome: true });
  const { isSent } = await enter(`thread:${threadId}`, 'And the tests');
  setApp({ ...sessionStateDefaults(), sidebarScopeKey });
  const before = app();
  await refuse();
  expect(await isSent).toBe(false);
  expect(app()).toMatchObject({ inputDrafts: {}, attachedFilesBySlot: {}, tabs: before.tabs, appView: before.appView });
});

test('who must sign in again finds what was not sent', async () => {
  const { app, slot, refuse, draft } = await startThread();
  endSession();
  await refuse();
  expect(app().currentTabPage()).toEqual({ type: 'newThread' });
  expect(draft(slot)).toEqual(['Fix the build', 'notes']);
});

test('what waited behind a refused message comes back with it, before what was written since', async () => {
  const { app, draft, answers, emptied } = openBusyThread();
  app().addAttachment(slot, notes);
  const { isSent } = await enter(slot, 'One');
  const others = [await enter(slot, 'Two'), await enter(slot, 'Three')];
  app().setInputDraft(slot, 'Please');
  app().addAttachment(slot, more);
  answers[0]?.reject(refusal(403));
  expect(await isSent).toBe(false);
  expect(draft()).toEqual(['One\n\nTwo\n\nThree\n\nPlease', 'notes', 'more']);
  emptied(); // what comes back once is the user's to change
  expect(await Promise.all(others.map((other) => other.isSent))).toEqual([false, false]);
  expect([draft(), app().toasts.length]).toEqual([[''], 1]);
});

test('a message that could not be sent waits until the queued message in its composer has left', async () => {
  const { app, draft, answers } = openBusyThread();
  app().addAttachment(slot, notes);
  const { isSent } = await enter(slot, 'And the tests');
  app().beginQueuedEdit(idOf(1), { id: 'q1', text: 'Queued', fileIds: [] }, { text: 'Queued', files: [] });
  answers[0]?.reject(refusal(403));
  expect(await isSent).toBe(false);
  expect(draft()).toEqual(['Queued']);
  app().endQueuedEdit(idOf(1));
  useStore.setState((state) => withWaiting(state, slot));
  expect(draft()).toEqual(['And the tests', 'notes']);
});

test('a queued message that is edited while it cannot be sent comes back once, as edited', async () => {
  const { app, domain, draft, answers } = openBusyThread();
  const sends = [await enter(slot, 'One'), await enter(slot, 'Two')];
  const [, { id = '' } = {}] = selectQueuedMessages(domain(), idOf(1));
  app().beginQueuedEdit(idOf(1), { id, text: 'Two', fileIds: [] }, { text: 'Two, edited', files: [] });
  answers[0]?.reject(refusal(403));
  await Promise.all(sends.map(({ isSent }) => isSent));
  expect([draft(), app().editByThread]).toEqual([['One\n\nTwo, edited'], {}]);
});

test('what waited for a thread that is refused comes back in order, with the one that was being edited', async () => {
  const { app, domain, draft, threadId, refuse } = await startThread({ fromHome: true });
  const key = `thread:${threadId}`;
  const sends = [await enter(key, 'q1'), await enter(key, 'q2')];
  const [{ id = '' } = {}] = selectQueuedMessages(domain(), threadId);
  app().beginQueuedEdit(threadId, { id, text: 'q1', fileIds: [] }, { text: 'q1, edited', files: [] });
  await refuse();
  await Promise.all(sends.map(({ isSent }) => isSent));
  expect(draft('home')).toEqual(['Fix the build\n\nq1, edited\n\nq2', 'notes']);
  expect([draft(key), app().editByThread]).toEqual([[''], {}]);
});

test.each([true, false])(
  'a thread for a to-do leaves what stands on Home as it is (refused: %s)',
  async (isRefused) => {
    const { app, calls } = openTestWindow({
      answer({ path }) {
        if (path === '/api/tasks' && isRefused) throw refusal(402);
        return {};
      },
    });
    app().setInputDraft('home', 'Dear');
    app().addAttachment('home', notes);
    app().setPendingModelId('home', 'opal');
    expect(await app().createThread('Water the plants', 'home', undefined, { todoIds: ['t1'] })).toBe(!isRefused);
    expect([app().inputDraft('home'), app().attachedFiles('home')]).toEqual(['Dear', [notes]]);
    expect(app().pendingModelId('home')).toBe('opal');
    const sent = calls.find(({ path }) => path === '/api/tasks')?.body;
    expect(sent).toMatchObject({ prompt: 'Water the plants', extra_todo_ids: ['t1'] });
    expect(sent).not.toHaveProperty('files');
  },
);
