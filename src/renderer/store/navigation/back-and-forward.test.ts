import { idOf } from '@vorn/client-core/threads/test-threads';
import { expect, test } from 'vitest';
import type { AppView } from './pages';
import { withStartedThread } from './started-thread';
import { openWindow, type TestWindow } from './test-tabs';

const settings = (tab: string): AppView => ({ type: 'settings', tab });

const openThreads = () => openWindow({ projects: [10, 20], threads: { 1: {}, 2: {}, 3: {}, 4: { project: 10 } } });

/** Returns the places to which Back leads, step by step, and then Forward from there. */
function walk({ app, look }: TestWindow) {
  const places = (canStep: 'canNavigateBack' | 'canNavigateForward', step: 'navigateBack' | 'navigateForward') => {
    const seen: string[] = [];
    while (app()[canStep]()) {
      app()[step]();
      seen.push(look());
    }
    app()[step]();
    expect(look()).toBe(seen.at(-1) ?? look());
    return seen;
  };
  return { back: places('canNavigateBack', 'navigateBack'), forward: places('canNavigateForward', 'navigateForward') };
}

test.each<[what: string, visit: (window: TestWindow) => void, back: string[], forward: string[]]>([
  ['nowhere in a new window', () => {}, [], []],
  [
    'the pages of one tab',
    ({ app, open }) => {
      open(1);
      app().navigateCurrentTab({ type: 'thread', id: idOf(2) });
      app().navigateCurrentTab({ type: 'thread', id: idOf(2) });
    },
    ['no project: [1]', 'home over no project: [1]'],
    ['no project: [1]', 'no project: [2]'],
  ],
  [
    'no tab that was closed, and no place twice in a row',
    ({ open, close }) => {
      for (const thread of [1, 2, 1, 3]) open(thread);
      close(2);
      close(3);
    },
    ['home over no project: [1]'],
    ['no project: [1]'],
  ],
  [
    'tabs of another project, with that project',
    ({ app, open, project }) => {
      open(1);
      app().switchProject(project(10));
      open(4);
    },
    ['no project: [1]', 'home over no project: [1]'],
    ['no project: [1]', '10: [4]'],
  ],
  [
    'no project that was deleted',
    ({ app, open, project, domain }) => {
      app().switchProject(project(10));
      app().openAppView({ type: 'projectSettings', projectId: idOf(10) });
      app().switchProject(null);
      open(1);
      const gone = project(10);
      if (gone) domain().applyProjectUpdated({ ...gone, name: null, updatedAt: '9999' });
    },
    ['home over no project: [1]'],
    ['no project: [1]'],
  ],
  [
    'Home, from a thread that was started there',
    ({ set }) => set((state) => withStartedThread(state, { threadId: idOf(1), workspaceId: null }, state)),
    ['home over no project: [1]'],
    ['no project: [1]'],
  ],
  [
    'past the settings, once they are closed',
    ({ app, open }) => {
      open(1);
      open(2);
      for (const tab of ['settings', 'models', 'plan']) app().openPage(settings(tab));
      app().navigateBackToApp();
    },
    ['no project: [1] 2', 'home over no project: [1] 2'],
    ['no project: [1] 2', 'no project: 1 [2]'],
  ],
])('Back and Forward lead to %s', async (_, visit, back, forward) => {
  const window = await openThreads();
  visit(window);
  expect(walk(window)).toEqual({ back, forward });
});

test('the last hundred places are kept', async () => {
  const { app } = await openThreads();
  for (let place = 0; place < 150; place++) app().openAppView(settings(`${place}`));
  expect(app().navJournal).toHaveLength(100);
  expect(app().navJournal[0]).toEqual({ kind: 'view', view: settings('50') });
});

test('an action that fails does not end the journal', async () => {
  const window = await openThreads();
  const { requestChatComposerFocus } = window.app();
  window.set({
    requestChatComposerFocus() {
      throw new Error('no composer');
    },
  });
  expect(() => window.open(1)).toThrow('no composer');
  window.set({ requestChatComposerFocus });
  window.app().openAppView(settings('plan'));
  expect(walk(window).back).toEqual(['no project: [1]', 'home over no project: [1]']);
});
