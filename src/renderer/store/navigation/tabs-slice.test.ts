/*
 * Drives a whole test window through the store's actions and compares what is on the tab bar with
 * a short text. In that text the selected tab stands in brackets, `new` is a draft, and a view
 * that covers the tabs comes first, as in `home over no project: [new]`. Most tests start from the
 * same five thread tabs in two groups, made by `openTabs`. The later ones follow unsent text
 * through closing, reopening and regrouping.
 */
import { idOf } from '@vorn/client-core/threads/test-threads';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { expect, test } from 'vitest';
import type { AppView } from './pages';
import { openWindow, type TestWindow } from './test-tabs';

/**
 * `look` is the expected tab bar, and `aside` the expected groups that are not on it.
 */
type Case = [what: string, act: (window: TestWindow) => void, look: string, aside?: string[]];

const repeat = (times: number, act: () => void) => Array.from({ length: times }, act);
const ids = (...threads: number[]) => threads.map(idOf);

test.each<Case>([
  ['a thread takes the place of an untouched draft', ({ open }) => open(5), 'no project: [5]'],
  [
    'a draft with text stays',
    ({ app, open }) => {
      // The text is stored under the tab's id, and it is what keeps the draft from being replaced
      // by thread 5.
      app().setInputDraft(makeComposerKey('newThread', app().selectedTabId), 'Dear');
      open(5);
    },
    'no project: new [5]',
  ],
])('%s', async (_, act, look) => {
  const window = await openWindow({ projects: [], threads: { 5: {} } });
  act(window);
  expect(window.look()).toBe(look);
});

/** A window with tabs of threads 1 to 4, which have no project; the third is selected. Thread 5 has a tab in project 10. */
async function openTabs() {
  const window = await openWindow({
    projects: [10, 20],
    threads: { 1: {}, 2: {}, 3: {}, 4: {}, 5: { project: 10 }, 6: { parent: 2 } },
  });
  // Thread 5 is opened while project 10 is on the tab bar, so its tab is stored with that group
  // after the switch back.
  window.app().switchProject(window.project(10));
  window.open(5);
  window.app().switchProject(null);
  // Opening 3 a second time selects its tab and adds none, which leaves a neighbour on either side
  // of the selection.
  for (const thread of [1, 2, 3, 4, 3]) window.open(thread);
  return window;
}

// Each case starts with 1 2 [3] 4. Cycling forward twice goes from 3 to 4 and round to 1; back
// three times goes to 2, 1 and round to 4. When 3 and 5 move to project 20, the group on the tab
// bar is handled last, so 5 arrives first and is selected. When both move to no project, 3 is
// there already and keeps its place, while 5 is added at the end.
test.each<Case>([
  ['a selected tab gives way to its right neighbour', ({ close }) => close(3), 'no project: 1 2 [4]'],
  ['another closed tab leaves the selection', ({ close }) => close(1), 'no project: 2 [3] 4'],
  [
    'the last tab gives way to the new last',
    ({ open, close }) => {
      // Tab 4 is selected first, so that closing it leaves nothing to its right and the choice
      // falls on 3.
      open(4);
      close(4);
    },
    'no project: 1 2 [3]',
  ],
  [
    'the only tab leaves a draft, behind Home',
    ({ close }) => [1, 2, 3, 4].forEach(close),
    'home over no project: [new]',
  ],
  ['tabs cycle forward', ({ app }) => repeat(2, () => app().cycleTab(1)), 'no project: [1] 2 3 4'],
  ['tabs cycle back', ({ app }) => repeat(3, () => app().cycleTab(-1)), 'no project: 1 2 3 [4]'],
  ['a tab goes right', ({ app, tabOf }) => app().reorderTabs(tabOf(1), tabOf(3)), 'no project: 2 [3] 1 4'],
  ['a tab goes left', ({ app, tabOf }) => app().reorderTabs(tabOf(4), tabOf(1)), 'no project: 4 1 2 [3]'],
  ['a tab goes nowhere', ({ app, tabOf }) => app().reorderTabs(tabOf(4), 'none'), 'no project: 1 2 [3] 4'],
  ['archived threads lose their tabs', ({ app }) => app().closeTabsForThreads(ids(2, 3, 5)), 'no project: 1 [4]', []],
  [
    'a moved thread leaves',
    ({ app }) => app().moveTabsForThreads(ids(3), idOf(10)),
    'no project: 1 2 [4]',
    ['10: [5] 3'],
  ],
  [
    'a thread moves to a project without tabs',
    ({ app }) => app().moveTabsForThreads(ids(3, 5), idOf(20)),
    'no project: 1 2 [4]',
    ['20: [5] 3'],
  ],
  ['a moved thread arrives', ({ app }) => app().moveTabsForThreads(ids(3, 5), null), 'no project: 1 2 [3] 4 5', []],
  ['a subagent shows beside its parent', ({ open }) => open(6), 'no project: 1 [2] 3 4'],
  ['a workspace is no place of its own', ({ app }) => app().switchWorkspace(idOf(1)), 'no project: 1 2 3 4 [new]'],
])('%s', async (_, act, look, aside = ['10: [5]']) => {
  const window = await openTabs();
  act(window);
  // Cases without `aside` expect project 10 to keep its tab. An empty list means that the group
  // went with its last tab.
  expect([window.look(), ...window.aside()]).toEqual([look, ...aside]);
  // The expected thread is read from the brackets in `look`. For `[new]` the pattern finds no
  // number, so no thread may be followed and `currentThreadId` must be null.
  expect(window.followed()).toEqual(/\[(\d+)\]/.exec(look)?.slice(1) ?? []);
  expect(window.app().currentThreadId).toBe(window.followed().map(Number).map(idOf)[0] ?? null);
});

test('a subagent opens in the side panel, under its title', async () => {
  const { app, open } = await openTabs();
  open(6);
  expect(app().sidePanelOpen).toBe(true);
  // The side panel's tabs are looked up by the parent, thread 2, since that is the thread whose
  // tab was opened.
  expect(app().sidePanelTabsByWorkspace[idOf(2)]?.tabs).toMatchObject([
    { label: 'Thread 6', content: { kind: 'subagent', childId: idOf(6) } },
  ]);
});

test('a view covers the tabs until it is closed or a tab is asked for', async () => {
  const { app, look, tabOf } = await openTabs();
  // Three ways out of a view. The last two ask for the tab and the project that are already
  // beneath it, so they must uncover them although the selection doesn't change.
  for (const leave of [() => app().closeAppView(), () => app().selectTab(tabOf(3)), () => app().switchProject(null)]) {
    app().openPage({ type: 'inbox' });
    expect(look()).toBe('inbox over no project: 1 2 [3] 4');
    leave();
    expect(look()).toBe('no project: 1 2 [3] 4');
  }
});

test.each([false, true])(
  'the page of a project has its tabs beneath (by workspace: %s)',
  async (workspaceScopedTabs) => {
    const threads = { 1: { project: 10, workspace: 50 }, 2: { project: 20, workspace: 60 } };
    const records = { projects: [10, 20], workspaces: { 50: { project: 10 }, 60: { project: 20 } }, threads };
    const { app, project, look, followed } = await openWindow(records, { workspaceScopedTabs });
    for (const number of [10, 20]) {
      app().switchProject(project(number));
      // Thread 1 belongs to project 10 and thread 2 to project 20, hence the division. Where tabs
      // belong to workspaces, switching the project is enough to show its thread.
      if (!workspaceScopedTabs) app().openThreadTab(idOf(number / 10));
      app().openPage({ type: 'projectSettings', projectId: idOf(number) });
    }
    const isPage = (view: AppView | null) => view?.type === 'projectSettings' && view.projectId === idOf(10);
    // Going back changes the places one by one, so the loop runs until the settings of project 10
    // show again, past everything visited in project 20.
    while (!isPage(app().appView)) app().navigateBack();
    app().setSelectedProject(project(10));
    expect(app().selectedProject).toBe(project(10));
    // The group's key is the project, 10, or the workspace, 50, depending on the mode.
    expect(look()).toMatch(/^projectSettings over (10|50): .*\[1\]$/);
    expect(followed()).toEqual(['1']);
    // Selecting the project beneath its page must not cut off the places that lie ahead in the
    // journal.
    expect(app().canNavigateForward()).toBe(true);
  },
);

test('a tab that was closed with a message comes back with it', async () => {
  const { app, look } = await openTabs();
  app().openNewTab();
  // The key is taken before the tab closes, while `selectedTabId` still names the draft.
  const slot = makeComposerKey('newThread', app().selectedTabId);
  app().setInputDraft(slot, 'Dear');
  app().closeTabInView();
  expect(look()).toBe('no project: 1 2 3 [4]');
  // The first action of the toast reopens the tab. Without a toast this line does nothing, and the
  // next expectation fails.
  app().toasts[0]?.actions?.[0]?.onClick();
  expect(look()).toBe('no project: 1 2 3 4 [new]');
  expect(app().inputDrafts[makeComposerKey('newThread', app().selectedTabId)]).toBe('Dear');
});

test('such a tab comes back in its own project', async () => {
  const { app, look, project } = await openWindow({ projects: [10, 20], threads: {} });
  app().switchProject(project(10));
  app().setInputDraft(makeComposerKey('newThread', app().selectedTabId), 'Dear');
  app().closeTabInView();
  app().switchProject(project(20));
  // Clicked while project 20 is on the tab bar, so the tab must return to the group it was closed
  // in. There it replaces the untouched draft that took its place, which is why a single `[new]`
  // is expected.
  app().toasts[0]?.actions?.[0]?.onClick();
  expect([look(), app().selectedProject]).toEqual(['10: [new]', project(10)]);
  expect(app().inputDrafts[makeComposerKey('newThread', app().selectedTabId)]).toBe('Dear');
});

test('what was written for a new thread is at Home when its tab goes with the thread that shows there', async () => {
  const { app, open } = await openTabs();
  app().openNewTab();
  const draft = makeComposerKey('newThread', app().selectedTabId);
  // The draft's tab now shows thread 5 but keeps its id, so text under `draft` still belongs to
  // this tab.
  app().navigateCurrentTab({ type: 'thread', id: idOf(5) });
  app().setInputDraft(draft, 'Dear');
  open(1);
  // Closing the tab of another thread must leave the text where it is. Only the loss of the
  // draft's own tab, two lines on, moves it to Home.
  app().closeTabsForThreads([idOf(2)]);
  expect(app().inputDrafts).toEqual({ [draft]: 'Dear' });
  app().closeTabsForThreads([idOf(5)]);
  expect(app().inputDrafts).toEqual({ home: 'Dear' });
});

test('another kind of tabs begins behind the settings, from where Home shows, with what was written for new threads', async () => {
  const { app, look, followed } = await openTabs();
  for (const text of ['Dear', 'Yours']) {
    app().openNewTab();
    app().setInputDraft(makeComposerKey('newThread', app().selectedTabId), text);
  }
  app().openPage({ type: 'settings', tab: 'settings' });
  app().setWorkspaceScopedTabs(true);
  // The thread tabs are gone from the tab bar, so no thread is current or followed, while the
  // settings stay open above the new draft.
  expect([look(), app().currentThreadId, followed()]).toEqual(['settings over new workspace: [new]', null, []]);
  app().navigateBackToApp();
  expect(look()).toBe('home over new workspace: [new]');
  // Both drafts lost their tabs, and their texts are joined in tab order with an empty line
  // between them.
  expect(app().inputDrafts[makeComposerKey('home', null)]).toBe('Dear\n\nYours');
});
