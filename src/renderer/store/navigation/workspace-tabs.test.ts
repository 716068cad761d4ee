/*
 * Checks which tabs show, and where Back leads, when every workspace has a tab group of its own.
 * Each test opens a fresh window over the same numbered records and acts on it through the store.
 * Most compare the text from `look`, and the last compares thread ids. Steps build on one another,
 * so an expected text holds only after the steps before it.
 */
import { idOf } from '@vorn/client-core/threads/test-threads';
import { expect, test } from 'vitest';
import { withStartedThread } from './started-thread';
import { openWindow } from './test-tabs';
import { selectWorkspacePanelThreadId } from './workspace-panel-thread';

/** A window where tabs belong to workspaces. 50 and 60 are in project 10, 70 has no threads, thread 5 no workspace. */
async function openWorkspaces() {
  const window = await openWindow(
    {
      projects: [10, 20],
      threads: {
        1: { project: 10, workspace: 50 },
        2: { project: 10, workspace: 50 },
        3: { project: 10, workspace: 60 },
        4: { project: 10, workspace: 60, archived: true },
        5: {},
      },
      workspaces: { 50: { project: 10 }, 60: { project: 10 }, 70: { project: 20 } },
    },
    { workspaceScopedTabs: true },
  );
  return { ...window, enter: (workspace: number) => window.app().switchWorkspace(idOf(workspace)) };
}

// Thread 2 comes up first in 50 because it was used later than 1. Workspace 70 has no threads and
// so opens with a draft. Thread 5 has no workspace, so its own id serves as the key of its group
// and as the selected workspace.
test('a workspace opens with its latest thread, and later as it was left', async () => {
  const { app, look, open, enter } = await openWorkspaces();
  const places = [look()];
  for (const visit of [
    () => enter(50),
    () => open(1),
    () => enter(60),
    () => enter(70),
    () => open(5),
    () => enter(50),
  ]) {
    visit();
    places.push(look());
  }
  expect(places).toEqual([
    'home over new workspace: [new]',
    '50: [2]',
    '50: 2 [1]',
    '60: [3]',
    '70: [new in 70]',
    '5: [5]',
    '50: 2 [1]',
  ]);
  app().openNewThreadTab();
  expect(look()).toBe('50: 2 1 [new in 50]');
  // The first step back leads from the draft to thread 1 in 50, the second across groups to thread
  // 5.
  app().navigateBack();
  app().navigateBack();
  expect([look(), app().selectedWorkspaceId]).toEqual(['5: [5]', idOf(5)]);
});

test('a project opens with the workspace where the user was last, as long as somebody works there', async () => {
  const { app, domain, look, project, enter } = await openWorkspaces();
  const visit = (number: number) => {
    app().switchProject(project(number));
    return look();
  };
  // The array is filled from left to right, so `enter(50)` takes effect between the visits and its
  // `undefined` is expected too. It makes 50 the last place in project 10, which the final visit
  // then finds.
  expect([visit(10), enter(50), visit(20), visit(10)]).toEqual([
    '60: [3]',
    undefined,
    'new workspace: [new]',
    '50: [2]',
  ]);
  visit(20);
  for (const thread of domain().threads.slice(0, 2))
    domain().upsertThread({ ...thread, archived: true, updatedAt: '9999' });
  // With the threads of 50 archived, project 10 falls back to 60, where thread 3 is still active.
  expect(visit(10)).toBe('60: [3]');
  app().openPage({ type: 'inbox' });
  // Switching to the project that is already open leaves the inbox over it.
  expect(visit(10)).toBe('inbox over 60: [3]');
});

test('who archives all that shows in a workspace leaves it, for the drafts that belong to none', async () => {
  const { app, aside, look, enter } = await openWorkspaces();
  app().openNewTab();
  enter(60);
  // Thread 3 has the only tab of 60, so its group vanishes instead of being put aside, and the two
  // drafts come back.
  app().closeTabsForThreads([idOf(3)]);
  expect([look(), app().selectedWorkspaceId]).toEqual(['home over new workspace: new [new]', null]);
  expect(aside()).toEqual([]);
});

test('Back leads past the draft that a thread has come from', async () => {
  const { app, set, look, open, close, enter } = await openWorkspaces();
  enter(50);
  app().openNewThreadTab();
  const draftId = app().selectedTabId ?? '';
  open(1);
  app().selectTab(draftId);
  // The draft's tab now shows thread 6. With 1 closed, the earlier visits to the draft and to 1
  // offer no other place, so Back goes on to 2.
  set((state) => withStartedThread(state, { threadId: idOf(6), workspaceId: idOf(50) }, state));
  close(1);
  expect(look()).toBe('50: 2 [6]');
  app().navigateBack();
  expect(look()).toBe('50: [2] 6');
});

test('the side panel serves the thread in view, or beside a draft the latest one of the workspace', async () => {
  const { app, domain, enter } = await openWorkspaces();
  const served = () => selectWorkspacePanelThreadId({ app: app(), domain: domain() });
  const seen = [served()];
  for (const visit of [
    () => app().closeAppView(),
    () => enter(50),
    () => app().openNewThreadTab(),
    () => enter(70),
    () => app().openPage({ type: 'inbox' }),
  ]) {
    visit();
    seen.push(served());
  }
  // The first null comes from the home view, the second from a draft without a workspace. In 70
  // there is no thread to fall back on, and the inbox covers the tabs.
  expect(seen).toEqual([null, null, idOf(2), idOf(2), null, null]);
});
