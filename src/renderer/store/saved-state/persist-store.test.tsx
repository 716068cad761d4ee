/*
 * Opens windows on the test environment's local storage and checks what they restore and write. A
 * second `openWindow` in a test stands for a restart or for another window beside the first, since
 * the storage is all that they share. `store` plants an entry as an earlier run could have left
 * it, and `stored` reads the entry back as plain JSON, with sets and maps still in their tagged
 * form. The tests go from the round trip through failing storage and unusable entries to records
 * of older versions.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AppState, createAppStore } from '../app-state';
import { createTab } from '../navigation/tab';
import { persistStore } from './persist-store';
import { persistedDefaults } from './persisted-state';

// An entry left by one test would be restored by the first window of the next.
beforeEach(() => localStorage.clear());
// The spies sit on `Storage.prototype`, `JSON` and `console`, which outlive a test; a throwing
// `setItem` would otherwise break the following ones.
afterEach(() => vi.restoreAllMocks());

/** Does what a window does when its page loads. */
function openWindow() {
  // The store starts with its defaults, then `persistStore` restores over them and writes at once
  // if the resulting text differs from the stored one.
  const store = createAppStore();
  persistStore(store);
  return store;
}

const stored = () => JSON.parse(localStorage.getItem('vorn:store') ?? '{}');
const store = (state: unknown, version?: unknown) =>
  localStorage.setItem('vorn:store', JSON.stringify({ state, version }));

test('a new window writes the defaults, which are how it starts', () => {
  const state = openWindow().getState();
  expect(stored()).toEqual({ state: persistedDefaults(), version: 10 });
  const fresh = createAppStore().getState();
  // The field's name stands in both arrays so that a failure tells which field differs. The
  // comparison with a fresh store also shows that `partialize` cuts nothing from the initial
  // values.
  for (const [field, value] of Object.entries(persistedDefaults())) {
    expect([field, fresh[field as keyof AppState]]).toEqual([field, value]);
    expect([field, state[field as keyof AppState]]).toEqual([field, value]);
  }
});

test('the next window goes on where the last one was, without what belongs to one thread', () => {
  const first = openWindow();
  const tab = createTab({ type: 'thread', id: 't1' });
  first.setState({ tabs: [tab], selectedTabId: tab.id, appView: null, sidePanelOpen: true });
  first.getState().setInputDraft('home', 'Dear');
  first.getState().setReasoningEffort('home', 'm1', 'high');
  // Both choices are in the first window's state, but `partialize` keeps the one for new threads
  // alone. The slot `home` is stored under `create::m1`.
  first.getState().setReasoningEffort('thread:t1', 'm1', 'low');
  const next = openWindow().getState();
  expect(next).toMatchObject({ tabs: [tab], selectedTabId: tab.id, appView: null, sidePanelOpen: true });
  expect(next.inputDrafts).toEqual({});
  expect(next.reasoningEffortBySlot).toEqual({ 'create::m1': 'high' });
});

test('only changes to what is kept make text and are written', () => {
  const window = openWindow();
  // The spies come after the window has opened, because opening writes the defaults and would be
  // counted.
  const write = vi.spyOn(Storage.prototype, 'setItem');
  const toText = vi.spyOn(JSON, 'stringify');
  window.getState().setInputDraft('home', 'a');
  window.getState().addToast({ title: 'Done', type: 'info' });
  // Drafts and toasts aren't among the kept fields, so `isKeptAlike` ends the matter before
  // `recordText` runs.
  expect([toText.mock.calls.length, write.mock.calls.length]).toEqual([0, 0]);
  window.getState().setLeftSidebarWidth(320);
  expect([toText.mock.calls.length, write.mock.calls.length]).toEqual([1, 1]);
});

test('windows share the record, and the one that writes last wins', () => {
  const [first, second] = [openWindow(), openWindow()];
  first.setState({ colorSchemeOverride: 'dark', leftSidebarWidth: 350 });
  // Browsers send this event to the other windows of an origin, so the test has to send it by
  // hand. The second window keeps its own values all the same.
  dispatchEvent(new StorageEvent('storage', { key: 'vorn:store', newValue: localStorage.getItem('vorn:store') }));
  expect(second.getState()).toMatchObject({ colorSchemeOverride: 'system', leftSidebarWidth: 300 });
  // A write replaces the whole record, so this one change also puts the first window's `dark` and
  // 350 back to `system` and 300.
  second.setState({ sidePanelOpen: true });
  expect(stored().state).toMatchObject({ colorSchemeOverride: 'system', leftSidebarWidth: 300, sidePanelOpen: true });
});

test('a full storage takes nothing from the window but its memory, and is told of once', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const window = openWindow();
  // Storage fails from here on, after the opening write has gone through; that is why the stored
  // width is 300 below.
  const write = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  // Both writes fail, but `hasFailed` lets just the first one add a toast.
  for (const width of [310, 320]) window.getState().setLeftSidebarWidth(width);
  expect(window.getState()).toMatchObject({ leftSidebarWidth: 320, toasts: [{ type: 'warning' }] });
  expect(stored().state.leftSidebarWidth).toBe(300);
  write.mockRestore();
  // A failed write doesn't end the subscription, so the next change tries again with the full
  // current state.
  window.getState().setLeftSidebarWidth(330);
  expect(stored().state.leftSidebarWidth).toBe(330);
});

test('a record that could not be read once is not written over', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  openWindow().getState().setLeftSidebarWidth(350);
  const read = vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
    throw new DOMException('denied', 'SecurityError');
  });
  // The failed read makes `persistStore` return before it subscribes. The width of 270 is
  // therefore never written, even though the storage works again by then, and the last window
  // finds 350.
  const window = openWindow();
  read.mockRestore();
  window.getState().setLeftSidebarWidth(270);
  expect(window.getState()).toMatchObject({ leftSidebarWidth: 270, toasts: [{ type: 'warning' }] });
  expect(openWindow().getState().leftSidebarWidth).toBe(350);
});

test.each(['', 'null', '7', '{"state":{"tabs"', '{"state":"text","version":10}', '{"state":[1],"version":"x"}'])(
  'a window starts over the entry %j',
  (text) => {
    // The entries reach the defaults by different ways. Cut-off JSON and `null` throw inside
    // `parseRecord`, `7` has no state, a text as state is refused by `migrate`, and `[1]` counts
    // as an object in which every field is missing.
    vi.spyOn(console, 'error').mockReturnValue();
    localStorage.setItem('vorn:store', text);
    expect(openWindow().getState()).toMatchObject(persistedDefaults());
    expect(stored()).toEqual({ state: persistedDefaults(), version: 10 });
  },
);

test('a field that no screen could show starts anew, and the others stay', () => {
  // Each value fails the schema of its own field: `'300px'` is no number, and `{ 0: 'p1' }` is no
  // array.
  const broken = {
    tabs: 'none',
    appView: { type: 'moon' },
    sidePanelTabsByWorkspace: 'open',
    environment: 'staging',
    leftSidebarWidth: '300px',
    projectMru: { 0: 'p1' },
  };
  // With version 10 no migration step runs, so `repaired` gets these values as they are.
  store({ ...broken, leftSidebarCollapsed: true, navStateScope: 'u1::local' }, 10);
  const expected = { ...persistedDefaults(), leftSidebarCollapsed: true, navStateScope: 'u1::local' };
  expect(openWindow().getState()).toMatchObject(expected);
});

test('what one member of a list lacks costs no other, and a later version finds its tabs in the side panel again', () => {
  const tab = createTab({ type: 'thread', id: 't1' });
  // An unknown page fails its tab, unlike an unknown content in the side panel, which is kept.
  const later = { ...tab, page: { type: 'board' } };
  // `line` isn't in the schema of a file; it has to survive because the object is loose.
  const file = { id: 'a', label: 'Notes', content: { kind: 'file', path: '/notes.md', line: 3 } };
  const board = {
    id: 'b',
    label: 'Board',
    content: { kind: 'board', boardId: 'b1' },
    back: [file, { label: 'Nothing' }],
  };
  // `zoom` is such an extra field too, one level higher.
  const panel = { tabs: [file, board], activeTabId: 'b', nextSeq: 3, zoom: 2 };
  const layout = { order: ['p1'], collapsed: [] };
  const state = {
    tabs: [later, tab],
    tabGroupsByKey: { p1: { tabs: [tab, later], selectedTabId: tab.id }, p2: { tabs: null } },
    sidePanelTabsByWorkspace: {
      w1: panel,
      w2: { ...panel, tabs: [{ ...file, content: { kind: 'file' } }, file] },
      w3: 1,
    },
    sidebarLayoutByScope: { u1: layout, u2: { order: 'abc' } },
    projectMru: ['p1', 2, null],
  };
  store(state, 10);
  openWindow().getState().setLeftSidebarWidth(320);
  // `projectMru` loses the 2 but keeps the null, which its members may be. The board stays in
  // `w1`, though the entry without content goes from its `back`.
  expect(stored().state).toMatchObject({
    tabs: [tab],
    tabGroupsByKey: { p1: { tabs: [tab], selectedTabId: tab.id } },
    sidePanelTabsByWorkspace: {
      w1: { ...panel, tabs: [file, { ...board, back: [file] }] },
      w2: { ...panel, tabs: [file] },
    },
    sidebarLayoutByScope: { u1: layout },
    projectMru: ['p1', null],
  });
});

test('a record of the first version is brought up to date at once, its sets included', () => {
  // This is the tagged form that `reviver` turns into a Set, which the first step then reads
  // through `textsIn`.
  const collapsedProjectIds = { __t: 'Set', v: ['p1'] };
  store({ collapsedProjectIds, environment: 'local', leftSidebarWidth: 350 }, 1);
  openWindow();
  const sidebarLayoutByScope = { '__legacy__::local': { order: [], collapsed: ['p1'] } };
  const state = { ...persistedDefaults(), leftSidebarWidth: 350, sidebarLayoutByScope };
  // Comparing the whole record also demands that the values added by the nine steps agree with the
  // defaults of a new window.
  expect(stored()).toEqual({ state, version: 10 });
});

test('settings from before there was a record are taken over, once', () => {
  const legacy = {
    colorSchemeOverride: 'dark',
    defaultWorkdir: '/home/ada',
    serverEnvironment: 'dev',
    defaultModelId: 'm1',
    sidebarView: 'all',
    sidebarGroupBy: 'updated',
    sidebarCollapsedProjects: '["p2"]',
    sidebarProjectOrder: '["p1", 2]',
    'onboardingCompleted:u1': '1',
    'onboardingCompleted:u2': '0',
    'onboardingCompleted:': '1',
  };
  // Assigning a property to `localStorage` stores an item of that name.
  Object.assign(localStorage, legacy);
  localStorage.setItem('vorn.lastNotificationSeq.u1', '5');
  // `all` is no longer a possible view and gives `active`. The order with a number in it comes
  // over empty as a whole, not as `['p1']`.
  expect(openWindow().getState()).toMatchObject({
    colorSchemeOverride: 'dark',
    defaultWorkdir: '/home/ada',
    environment: 'dev',
    sidebarView: 'active',
    sidebarGroupBy: 'updated',
    sidebarLayoutByScope: { '__legacy__::dev': { order: [], collapsed: ['p2'] } },
    onboardingByUser: { u1: true, u2: false },
  });
  // The keys taken over are gone, so another window has nothing to import again; the notification
  // key isn't one of them and stays.
  expect(Object.keys(localStorage).toSorted()).toEqual(['vorn.lastNotificationSeq.u1', 'vorn:store']);
});
