/*
 * Runs the side panel's actions against a test window's store and checks the tabs, overview, file
 * flags and widths that result. `openPanel` sets up two threads of one workspace and opens job
 * tabs through the first; its helpers read the panel from the store at each call, so they show the
 * state after the latest action. The order of actions matters within a test, as later checks build
 * on the state that earlier ones left.
 */
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { expect, test, vi } from 'vitest';
import { openTestWindow } from '../test-window';
import type { SidePanelContent } from './side-panel-content';
import {
  DEFAULT_OVERVIEW_VIEW,
  fileTabKey,
  selectSidePanelForThread,
  selectSidePanelOverview,
} from './side-panel-slice';
import { resolveSidePanelWidth, sidePanelMaxWidth } from './side-panel-width';

const THREAD = idOf(1);
const job = (jobId: string): SidePanelContent => ({ kind: 'job', jobId });

/** Opens the panel with a tab for each of these jobs. The last one is active. */
function openPanel(...jobIds: string[]) {
  // Threads 1 and 2 are in the same workspace. Thread 3 is not set up, so a test can use it for a
  // panel without tabs.
  const { app, setApp } = openTestWindow({ threads: [1, 2].map((n) => testThread(n, 1, { workspace_id: idOf(9) })) });
  // The ids are in the order of the job ids. Each call also selects its tab, which leaves the last
  // one active.
  const ids = jobIds.map((jobId) => app().revealSidePanelTab(THREAD, job(jobId), jobId));
  const panel = (threadId = THREAD) => selectSidePanelForThread(app(), threadId);
  return {
    app,
    setApp,
    ids,
    panel,
    labels: () => panel().tabs.map(({ label }) => label),
    // Null while the overview is shown, since no tab is active then.
    active: () => panel().tabs.find(({ id }) => id === panel().activeTabId)?.label ?? null,
  };
}

test('the threads of a workspace share its panel', () => {
  const { panel, app } = openPanel('build');
  // Checks for the same object, not an equal one: the selector must hand out one view per panel
  // record.
  expect(panel(idOf(2))).toBe(panel());
  expect(panel(idOf(3))).toMatchObject({ tabs: [], activeTabId: null, overviewOpen: true });
  // Written through thread 2 and read through thread 1, which works only if both lead to the same
  // workspace key.
  app().openSidePanelJobs(idOf(2));
  expect(selectSidePanelOverview(app(), THREAD)).toEqual({ ...DEFAULT_OVERVIEW_VIEW, bottomView: 'jobs' });
});

test.each<[string, SidePanelContent, SidePanelContent, string]>([
  ['the same job', job('a'), job('a'), 'first'],
  ['another job', job('a'), job('b'), 'second'],
  ['a file that shows as a folder', { kind: 'file', path: '/a' }, { kind: 'directory', path: '/a' }, 'first'],
  ['the file of another device', { kind: 'file', path: '/a' }, { kind: 'file', path: '/a', deviceId: 'd' }, 'second'],
  ['a note named like a file', { kind: 'file', path: '/a' }, { kind: 'memoryNote', path: '/a' }, 'second'],
  ['a draft', { kind: 'draft', draftId: 'a', dir: '/' }, { kind: 'draft', draftId: 'a', dir: '/' }, 'second'],
])('%s opens in the tab that shows it, if any', (_, first, second, shown) => {
  const { app, active, labels } = openPanel();
  app().openSidePanelTab(THREAD, first, 'first');
  // Makes another tab active in between, so that `first` can only be active at the end if the
  // third call selected it again.
  app().openSidePanelTab(THREAD, job('other'), 'other');
  app().openSidePanelTab(THREAD, second, 'second');
  expect(active()).toBe(shown);
  // A tab that is used again keeps its own label; `second` appears only where a new tab was made.
  expect(labels()).toEqual(shown === 'first' ? ['first', 'other'] : ['first', 'other', 'second']);
});

test('a tab that opens in the background changes nothing else', () => {
  const { app, ids, active, panel } = openPanel('a', 'b');
  app().setSidePanelOpen(THREAD, false);
  // The label `again` has no effect, as job `a` has a tab already and its id is returned.
  expect(app().openSidePanelTab(THREAD, job('a'), 'again', { background: true })).toBe(ids[0]);
  app().openSidePanelTab(THREAD, job('c'), 'c', { background: true });
  expect([active(), panel().open]).toEqual(['b', false]);
});

test.each([
  ['the active one in the middle', 'b', 'b', 'a', ['a', 'c']],
  ['the active first one', 'a', 'a', 'b', ['b', 'c']],
  ['another one', 'a', 'c', 'c', ['b', 'c']],
])('closing %s', (_, closed, before, after, left) => {
  const { app, ids, active, labels } = openPanel('a', 'b', 'c');
  // The position of the letter in `abc` is the position of the tab's id: `b` is at 1, so it gives
  // `ids[1]`.
  const idOfTab = (label: string) => ids['abc'.indexOf(label)] ?? '';
  app().selectSidePanelTab(THREAD, idOfTab(before));
  app().closeSidePanelTab(THREAD, idOfTab(closed));
  expect([active(), labels()]).toEqual([after, left]);
  const next = app().openSidePanelTab(THREAD, job('d'), 'd');
  // Tabs a, b and c took the numbers 1 to 3, so d gets 4 although only two tabs are left.
  expect(next).toMatch(/^sp-4-/); // no number is used twice
});

test('the last tab to close leaves the overview, or no panel when the overview was closed', () => {
  const { app, ids, panel, active } = openPanel('a', 'b');
  // The changed tree root must be gone once the overview closes, while the chosen `history` view
  // must stay.
  app().setSidePanelOverview(THREAD, { topView: 'history', treeRoot: { deviceId: null, path: '/src' } });
  // Going home leaves no tab active, so closing the overview has to pick one, and picks the first.
  app().goSidePanelHome(THREAD);
  app().closeSidePanelOverview(THREAD);
  expect([active(), panel().overviewOpen]).toEqual(['a', false]);
  expect(selectSidePanelOverview(app(), THREAD)).toEqual({ ...DEFAULT_OVERVIEW_VIEW, topView: 'history' });
  // The overview is closed here, so the panel closes with its last tab. `overviewOpen` turns true
  // again for the next time it opens.
  for (const id of ids) app().closeSidePanelTab(THREAD, id);
  expect(panel()).toMatchObject({ open: false, activeTabId: null, overviewOpen: true });

  // Now the overview is open, so closing the only tab leads back to it, and the panel stays open.
  app().revealSidePanelTab(THREAD, job('c'), 'c');
  app().closeSidePanelTab(THREAD, panel().activeTabId ?? '');
  expect(panel()).toMatchObject({ open: true, activeTabId: null });
  app().closeSidePanelOverview(THREAD);
  expect(panel()).toMatchObject({ open: false, overviewOpen: true });
});

test('a tab goes back and forward through what it showed', () => {
  const { app, ids, labels, panel } = openPanel('a');
  const [id = ''] = ids;
  const before = panel().tabs;
  // There is no page to go back to yet, so even the array of tabs must stay the same object.
  app().sidePanelTabHistoryStep(THREAD, id, 'back');
  expect(panel().tabs).toBe(before);
  app().navigateSidePanelTab(THREAD, id, job('b'), 'b');
  // Replaces b by c without a history entry. Back therefore leads to a, and Forward from there to
  // c, never to b.
  app().replaceSidePanelTab(THREAD, id, job('c'), 'c');
  app().sidePanelTabHistoryStep(THREAD, id, 'back');
  expect(labels()).toEqual(['a']);
  app().sidePanelTabHistoryStep(THREAD, id, 'forward');
  expect(panel().tabs).toMatchObject([{ content: job('c'), label: 'c', back: [{ label: 'a' }], forward: [] }]);
  app().sidePanelTabHistoryStep(THREAD, id, 'back');
  // The tab is back at a with c ahead of it. Navigating to d must drop c.
  app().navigateSidePanelTab(THREAD, id, job('d'), 'd');
  expect(panel().tabs[0]?.forward).toEqual([]);
});

test('tabs and their histories follow a folder that was moved, and nothing that is only named alike', () => {
  const { app, panel } = openPanel();
  const show = (path: string, deviceId?: string): SidePanelContent => ({
    kind: 'file',
    path,
    ...(deviceId && { deviceId }),
  });
  // Builds a tab with all three places to update: a.ts behind, the folder shown, and the draft
  // ahead after the step back.
  const id = app().openSidePanelTab(THREAD, show('/code/old/a.ts'), 'a.ts');
  app().navigateSidePanelTab(THREAD, id, { kind: 'directory', path: '/code/old' }, 'old');
  app().navigateSidePanelTab(THREAD, id, { kind: 'draft', draftId: 'd', dir: '/code/old/src' }, 'Untitled');
  app().sidePanelTabHistoryStep(THREAD, id, 'back');
  // None of these is inside the moved folder: one only starts with the same letters, one is on
  // another device, and one is a job whose id looks like a path.
  for (const content of [show('/code/older'), show('/code/old', 'server'), job('/code/old')]) {
    app().openSidePanelTab(THREAD, content, 'other');
  }
  const [, ...others] = panel().tabs;
  app().followMoveInSidePanels({ from: { scheme: 'file', device: null, path: '/code/old' }, to: '/code/new' });
  const [tab, ...left] = panel().tabs;
  expect(tab).toEqual({
    id,
    label: 'new',
    content: { kind: 'directory', path: '/code/new' },
    back: [{ label: 'a.ts', content: show('/code/new/a.ts') }],
    forward: [{ label: 'Untitled', content: { kind: 'draft', draftId: 'd', dir: '/code/new/src' } }],
  });
  expect(left).toEqual(others);
});

test('a tab takes the place of the one on which it is dropped', () => {
  const { app, ids, labels } = openPanel('a', 'b', 'c', 'd');
  const [a = '', b = '', c = ''] = ids;
  // Moving right, a lands behind c; moving left, it lands before b. In both cases it takes the
  // target's position. An unknown target changes nothing.
  app().reorderSidePanelTabs(THREAD, a, c);
  expect(labels()).toEqual(['b', 'c', 'a', 'd']);
  app().reorderSidePanelTabs(THREAD, a, b);
  app().reorderSidePanelTabs(THREAD, a, 'gone');
  expect(labels()).toEqual(['a', 'b', 'c', 'd']);
});

test('a panel that covers the conversation is open, and one that closes covers nothing', () => {
  const { app, panel } = openPanel();
  app().setSidePanelExpanded(THREAD, true);
  expect(panel()).toMatchObject({ open: true, expanded: true });
  app().toggleSidePanelOpen(THREAD);
  expect(panel()).toMatchObject({ open: false, expanded: false });
});

test('files are flagged until they are saved', () => {
  const { app } = openPanel();
  app().setFileUnsaved(fileTabKey(null, '/a'), true);
  // Setting a flag that is set already must keep the same object, so that nothing that reads it
  // sees a change.
  const { unsavedFileKeys } = app();
  app().setFileUnsaved(fileTabKey(null, '/a'), true);
  expect(app().unsavedFileKeys).toBe(unsavedFileKeys);
  app().setFileUnsaved(fileTabKey(null, '/a'), false);
  expect(app().unsavedFileKeys).toEqual({});
});

// For 1600 and 300, 1300 pixels are left: a third is 433, and 400 for the conversation leave 900
// at most. The sidebar of 200 counts as 260, so 1340 are left, which gives 447 and 940. For 960, a
// third of 660 is 220 and is raised to the minimum of 240. A window of 0 gives the fallback.
test.each([
  { window: 1600, sidebar: 300, width: 433, max: 900 },
  { window: 1600, sidebar: 200, width: 447, max: 940 },
  { window: 960, sidebar: 300, width: 240, max: 260 },
  { window: 900, sidebar: 300, width: 240, max: 240 },
  { window: 0, sidebar: 300, width: 384, max: 384 },
])('beside a sidebar of $sidebar pixels in a window of $window, the panel has $width', (sizes) => {
  const { app, setApp } = openPanel();
  vi.stubGlobal('innerWidth', sizes.window);
  setApp({ leftSidebarWidth: sizes.sidebar });
  const width = () => resolveSidePanelWidth(app().sidePanelWidthFraction, sizes.sidebar);
  expect(width()).toBe(sizes.width);
  expect(sidePanelMaxWidth(sizes.sidebar)).toBe(sizes.max);
  app().setSidePanelWidth(THREAD, 5000);
  expect(width()).toBe(sizes.max);
  app().setSidePanelWidth(THREAD, 100);
  // With no window width, the pixels cannot be turned into a share, so the fallback of 384 stays.
  expect(width()).toBe(sizes.window === 0 ? 384 : 240);
});
