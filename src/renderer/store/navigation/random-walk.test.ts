/*
 * Plays random user actions on a test window and checks after each one that its navigation state
 * still holds together. The test picks a deed by name, awaits it, lets pending work run and then
 * calls expectWhole. The deeds share a Walk, whose records hold what should be true of threads and
 * projects, independently of the window. Some deeds leave requests unanswered in its list, so that
 * later deeds run while the answer is still due.
 */
import { awaitedAnswer, refusal } from '@vorn/client-core/sending/test-sending';
import { idOf } from '@vorn/client-core/threads/test-threads';
import { expect, test, vi } from 'vitest';
import { Dice } from '../../../../tests/simulation/dice';
import { partialize } from '../saved-state/persisted-state';
import { goToThread } from './go-to-thread';
import type { TabPage } from './pages';
import { NO_PROJECT_GROUP } from './tab';
import { openWindow, type TestRecords, type TestWindow } from './test-tabs';

interface Walk {
  dice: Dice;
  /**
   * Outlives the window: a restarted one is opened from the same records. A thread enters them
   * once it is accepted.
   */
  records: TestRecords;
  /**
   * Replaced when the window starts again, so a deed has to take it from the walk afresh.
   */
  window: TestWindow;
  /** Threads that the gateway has yet to accept or refuse. */
  sent: { thread: number; answer(isTaken: boolean): Promise<void> }[];
}

/**
 * Shared by all seeds, so no number is used twice. The first new thread is 101, clear of the fixed
 * threads 1 to 6.
 */
let latestThread = 100;
/**
 * Reads the last 12 characters as a decimal number, so an id that ends in 000000000101 gives 101.
 */
const numberOf = (id: string) => Number(id.slice(-12));
const idOrNull = (number?: number) => (number === undefined ? null : idOf(number));
const numberOrNone = (id?: string | null) => (id ? numberOf(id) : undefined);

const liveThreads = ({ records: { threads } }: Walk) =>
  Object.keys(threads)
    .map(Number)
    .filter((thread) => !threads[thread]?.archived);
/**
 * The fallback 0 is the number of no thread.
 */
const anyThread = (walk: Walk) => walk.dice.pick(liveThreads(walk)) ?? 0;
const anyProject = ({ dice, records }: Walk) => dice.pick([undefined, ...records.projects]);
const anyTab = ({ dice, window }: Walk) => dice.pick(window.app().tabs)?.id ?? '';

/**
 * The names also make up the story of a failed walk, and 'start a thread' looks some of them up,
 * so a renamed deed must be renamed there too.
 */
const deeds: Record<string, (walk: Walk) => unknown> = {
  'go to a thread': (walk) => goToThread(idOf(anyThread(walk)), walk.window.app),
  'show a thread in the tab'(walk) {
    const { workspaceScopedTabs, activeTabGroupKey, navigateCurrentTab } = walk.window.app();
    const thread = anyThread(walk);
    // Without workspace tabs a group belongs to a project, so a thread may be shown only while its
    // own project's group is active.
    const project = idOrNull(walk.records.threads[thread]?.project) ?? NO_PROJECT_GROUP;
    if (workspaceScopedTabs || project === activeTabGroupKey) navigateCurrentTab({ type: 'thread', id: idOf(thread) });
  },
  'select a tab': (walk) => walk.window.app().selectTab(anyTab(walk)),
  'go to the next tab': ({ window }) => window.app().cycleTab(1),
  'drag a tab': (walk) => walk.window.app().reorderTabs(anyTab(walk), anyTab(walk)),
  'close a tab': (walk) => walk.window.app().closeTab(anyTab(walk)),
  'open a tab': ({ window }) => window.app().openNewThreadTab(),
  'go home': ({ window }) => window.app().openPage({ type: 'home' }),
  'open settings': ({ window, dice }) => window.app().openPage({ type: 'settings', tab: `${dice.hits(0.5)}` }),
  'open a project': (walk) =>
    walk.window.app().openPage({ type: 'projectSettings', projectId: idOrNull(anyProject(walk)) ?? undefined }),
  'see the page of a project'(walk) {
    const { app } = walk.window;
    const project = walk.window.project(walk.dice.pick(walk.records.projects) ?? 0);
    app().openPage({ type: 'projectSettings', projectId: project?.id });
    // Going back first can leave a place to go forward to, which selecting the project below must
    // not discard.
    if (walk.dice.hits(0.5)) step(walk.window, 'canNavigateBack', 'navigateBack');
    const before = [app().appView, app().canNavigateForward()];
    app().setSelectedProject(project);
    // If the step back closed the view, there is nothing to compare.
    if (before[0]) expect([app().appView, app().canNavigateForward()]).toEqual(before);
  },
  'close the view': ({ window }) => window.app().closeAppView(),
  'go back to the tabs': ({ window }) => window.app().navigateBackToApp(),
  'go back': ({ window }) => step(window, 'canNavigateBack', 'navigateBack'),
  'go forward': ({ window }) => step(window, 'canNavigateForward', 'navigateForward'),
  'go to a project': (walk) => walk.window.app().switchProject(walk.window.project(anyProject(walk) ?? 0)),
  'go to a workspace': ({ window, dice }) => window.app().switchWorkspace(idOf(dice.hits(0.5) ? 50 : 60)),
  'change the kind of tabs'({ window, dice }) {
    if (dice.hits(0.3)) window.app().setWorkspaceScopedTabs(!window.app().workspaceScopedTabs);
  },
  'archive a thread'(walk) {
    // Archiving stops at four live threads: five can become four, but four stay.
    if (liveThreads(walk).length < 5) return;
    const thread = anyThread(walk);
    changeThread(walk, thread, { archived: true });
    walk.window.app().closeTabsForThreads([idOf(thread)]);
  },
  'move a thread'(walk) {
    const thread = anyThread(walk);
    const project = anyProject(walk);
    changeThread(walk, thread, { project });
    walk.window.app().moveTabsForThreads([idOf(thread)], idOrNull(project));
  },
  'write to a thread and go on'({ window, sent }) {
    const { currentThreadId: id, continueThread, cycleTab } = window.app();
    if (!id || sent.some(({ thread }) => idOf(thread) === id)) return;
    // Not awaited, so the user moves to the next tab while the message is still on its way.
    void continueThread(id, 'Hello', `thread:${id}`, { clientEventId: crypto.randomUUID(), files: [], queued: false });
    cycleTab(1);
  },
  'start a thread'(walk) {
    const { window, records, sent, dice } = walk;
    const before = window.app();
    const { appView, selectedTabId, selectedWorkspaceId } = before;
    const page = before.currentTabPage();
    // On the tabs, only a draft can start a thread. Under a view, a selected workspace rules it
    // out.
    if (appView ? selectedWorkspaceId !== null : page.type === 'thread') return;
    const workspaceId = !appView && page.type === 'newThread' ? page.workspaceId : undefined;
    const { promise, resolve, reject } = awaitedAnswer();
    // The request to create the thread stays open until the answer below settles this promise.
    records.answerToCreate = () => promise;
    // The message is checked before it leaves, and the user may have gone elsewhere by then.
    const step = dice.pick(['go to the next tab', 'open a tab', 'open settings', 'close the view', 'go to a project']);
    // The state in before is older than this deed, so createThread is told where the message was
    // written, not where the user is now.
    if (step && dice.hits(0.4)) deeds[step]?.(walk);
    const id = idOf(++latestThread);
    const slot = appView ? 'home' : `newThread:${selectedTabId}`;
    const isCreated = window.app().createThread('Hello', slot, workspaceId, {
      before,
      ids: { threadId: id, clientEventId: id },
    });
    sent.push({
      thread: numberOf(id),
      async answer(isTaken) {
        const row = window.domain().threads.find((thread) => thread.id === id);
        const record = { project: numberOrNone(row?.projectId), workspace: numberOrNone(workspaceId) };
        // The record must exist before the promise resolves, or an accepted thread would count as
        // gone.
        if (isTaken) records.threads[numberOf(id)] = record;
        if (isTaken) resolve({});
        else reject(refusal(402));
        // A refusal must make createThread resolve to false, not reject.
        expect(await isCreated).toBe(isTaken);
      },
    });
  },
  'hear of a new thread': ({ sent, dice }) => sent.shift()?.answer(dice.hits(0.5)),
  async 'start the window again'(walk) {
    // Open answers still refer to the old window, so a restart waits until there are none.
    if (walk.sent.length > 0) return;
    const before = [walk.window.look(), walk.window.aside()];
    // The trip through JSON leaves only what saved text can hold.
    const kept = JSON.parse(JSON.stringify(partialize(walk.window.app())));
    walk.window = await openWindow(walk.records, kept);
    // A workspace may have disappeared with its last thread, and its tabs with it.
    if (!kept.workspaceScopedTabs) expect([walk.window.look(), walk.window.aside()]).toEqual(before);
  },
};

function changeThread({ records, window }: Walk, thread: number, change: { project?: number; archived?: boolean }) {
  // A project of undefined in the change overrides the recorded one and so takes the thread out of
  // its project. A change without that key, such as archiving, keeps it.
  const { archived = false, project, ...record } = { ...records.threads[thread], ...change };
  records.threads[thread] = { ...record, archived, project };
  const row = window.domain().threads.find(({ id }) => id === idOf(thread));
  if (row) window.domain().upsertThread({ ...row, archived, projectId: idOrNull(project) });
}

/**
 * Checks that a step is offered exactly when taking it changes what is shown. The offer is read
 * before the step, which may alter it.
 */
function step(
  { app, look }: TestWindow,
  canGo: 'canNavigateBack' | 'canNavigateForward',
  go: 'navigateBack' | 'navigateForward',
) {
  const place = () => JSON.stringify([look(), app().appView]);
  const before = place();
  const isOffered = app()[canGo]();
  app()[go]();
  expect(place() !== before).toBe(isOffered);
}

function expectWhole({ window, records, sent }: Walk) {
  const { tabs, selectedTabId, tabGroupsByKey, activeTabGroupKey, ...app } = window.app();
  // The active group lives in tabs and selectedTabId, so a second copy under its key could go
  // stale.
  expect(Object.keys(tabGroupsByKey)).not.toContain(activeTabGroupKey);
  const groups = [{ tabs, selectedTabId }, ...Object.values(tabGroupsByKey)];
  // This also requires at least one tab in every group.
  for (const group of groups) expect(group.tabs.map(({ id }) => id)).toContain(group.selectedTabId);

  const isWaiting = (threadId: string) => sent.some(({ thread }) => idOf(thread) === threadId);
  const isGone = (page: TabPage) => {
    // A thread that awaits its answer has no record yet but is not gone.
    if (page.type !== 'thread' || isWaiting(page.id)) return false;
    const record = records.threads[numberOf(page.id)];
    return !record || record.archived;
  };
  for (const { page, historyStack, historyIndex } of groups.flatMap((group) => group.tabs)) {
    expect(historyStack[historyIndex]).toEqual(page);
    // The whole history must be free of gone threads, not just the page in view, since the user
    // can step back to them.
    expect(historyStack.filter(isGone)).toEqual([]);
  }

  const page = app.currentTabPage();
  const inView = page.type === 'thread' ? page.id : null;
  expect(app.currentThreadId).toBe(inView);
  // The session follows exactly the thread in view. One that is still being created is not opened
  // yet, so then the list is empty.
  expect(window.followed()).toEqual(inView === null || isWaiting(inView) ? [] : [`${numberOf(inView)}`]);
  if (!app.workspaceScopedTabs) expect(app.selectedProject?.id ?? NO_PROJECT_GROUP).toBe(activeTabGroupKey);
}

test.each([1, 2, 3, 4, 5, 6, 7, 8])('whatever the user does, the window stays whole (seed %i)', async (seed) => {
  vi.spyOn(console, 'error').mockReturnValue(); // refusals are logged
  const records: TestRecords = {
    projects: [10, 20],
    workspaces: { 50: { project: 10 }, 60: {} },
    threads: {
      1: {},
      2: { project: 10, workspace: 50 },
      3: { project: 10, workspace: 50 },
      4: { project: 20 },
      5: { workspace: 60 },
      6: { project: 20 },
    },
  };
  // Even seeds begin with workspace tabs and odd ones with project tabs.
  const window = await openWindow(records, { workspaceScopedTabs: seed % 2 === 0 });
  const walk: Walk = { dice: new Dice(seed), records, window, sent: [] };
  const story: string[] = [];
  try {
    for (let count = 0; count < 150; count++) {
      const deed = walk.dice.pick(Object.keys(deeds)) ?? '';
      story.push(deed);
      await deeds[deed]?.(walk);
      // Lets promise callbacks that the deed left behind run before the window is checked.
      await new Promise((resolve) => setImmediate(resolve));
      story.push(`  ${[walk.window.look(), ...walk.window.aside()].join(' | ')}`);
      expectWhole(walk);
    }
  } catch (error) {
    // A finished deed adds two lines, its name and the resulting window, so 20 lines cover about
    // the last ten deeds.
    throw new Error(`The window broke:\n${story.slice(-20).join('\n')}`, { cause: error });
  }
});
