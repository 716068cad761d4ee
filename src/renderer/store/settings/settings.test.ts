/*
 * Tests the settings, onboarding and changelog parts of the window's store, mostly through a whole
 * app store that is made anew for each test. The desktop bridge is a stub whose one method is a
 * shared mock, so its calls are cleared after each test. The last test needs no store and calls
 * the changelog filter directly.
 */
import type { VProject } from '@vorn/gateway-api/projects';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { StoreApi } from 'zustand/vanilla';
import { type AppState, createAppStore } from '../app-state';
import { createTab } from '../navigation/tab';
import { unseenEntries } from './changelog-slice';

/**
 * Hides the browser's global of the same name throughout this file.
 */
let window: StoreApi<AppState>;
const app = () => window.getState();
const setUpdateCohort = vi.fn(async () => {});

beforeEach(() => {
  window = createAppStore();
  vi.stubGlobal('desktopBridge', { setUpdateCohort });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

test('tabs begin anew when they change what they belong to, behind the settings that still show', () => {
  const settings = { type: 'settings', tab: 'settings' } as const;
  const tab = createTab({ type: 'thread', id: 't1' });
  window.setState({ tabs: [tab], tabGroupsByKey: { p1: { tabs: [tab], selectedTabId: tab.id } }, appView: settings });
  // The setting is already false, so the action returns early and the tabs stay.
  app().setWorkspaceScopedTabs(false);
  expect(app().tabs).toEqual([tab]);
  app().setWorkspaceScopedTabs(true);
  // The settings view stays open over the new tabs, and launchHomePending is true because a view
  // was open at the switch.
  expect(app()).toMatchObject({
    tabs: [{ id: app().selectedTabId, page: { type: 'newThread' } }],
    activeTabGroupKey: '__new_workspace__',
    appView: settings,
    launchHomePending: true,
  });
  expect(app().tabGroupsByKey).toEqual({});
});

test('tabs that belong to projects again begin with those of the selected one', () => {
  const project = { id: 'p1' } as VProject;
  window.setState({ workspaceScopedTabs: true, selectedProject: project });
  app().setWorkspaceScopedTabs(false);
  expect(app()).toMatchObject({ activeTabGroupKey: 'p1', selectedProject: project });
});

test('the main process hears of another update cohort, and the choice holds when it does not', async () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  app().setUpdateCohort('prod');
  // A new store already has this cohort, so nothing is sent.
  expect(setUpdateCohort).not.toHaveBeenCalled();
  setUpdateCohort.mockRejectedValueOnce(new Error('no answer'));
  app().setUpdateCohort('staging');
  // The action doesn't return the bridge's promise, so the warning is the only sign that the
  // refusal has arrived.
  await vi.waitFor(() => expect(log).toHaveBeenCalled());
  expect(setUpdateCohort.mock.calls).toEqual([['staging']]);
  // The store is set before the bridge is called, and a failure doesn't undo that.
  expect(app().updateCohort).toBe('staging');
  log.mockRestore();
});

test('who has seen the introduction is remembered for each user', () => {
  app().initOnboarding('ada');
  expect(app().hasCompletedOnboarding).toBeNull();
  app().setOnboardingFromServer(true);
  app().initOnboarding('grace');
  // The answer for ada is saved under her key only, so grace's is still unknown.
  expect(app().hasCompletedOnboarding).toBeNull();
  app().initOnboarding('ada');
  expect(app().hasCompletedOnboarding).toBe(true);
  app().initOnboarding(null);
  // Without a user key, the answer sets the current flag but is saved for nobody.
  app().setOnboardingFromServer(false);
  expect(app()).toMatchObject({ hasCompletedOnboarding: false, onboardingByUser: { ada: true } });
});

// An entry counts from midnight UTC of its day. Noon on 2 March is past that day's midnight, so
// only 3 March is news, while one second before midnight leaves both. A time that can't be parsed
// gives NaN, and no comparison with NaN holds, so nothing is news.
test.each([
  ['2026-03-02T12:00:00Z', ['2026-03-03']],
  ['2026-03-01T23:59:59Z', ['2026-03-02', '2026-03-03']],
  ['yesterday', []],
  [null, []],
])('seen at %s, there is news of %j', (lastSeenAt, news) => {
  // The entry dated "soon" also parses to NaN, so it is never listed.
  const entries = ['2026-03-02', 'soon', '2026-03-03'].map((publishedAt) => ({ publishedAt }));
  const unseen = unseenEntries(entries as unknown as Parameters<typeof unseenEntries>[0], lastSeenAt);
  expect(unseen.map(({ publishedAt }) => publishedAt)).toEqual(news);
});
