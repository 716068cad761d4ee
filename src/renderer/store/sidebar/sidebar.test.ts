import { expect, test, vi } from 'vitest';
import { createAppStore } from '../app-state';
import { touchProjectMru } from './selected-project-slice';

const openWindow = () => createAppStore();

test.each([
  [259.6, 260],
  [299.5, 300],
  [1000, 390],
])('a sidebar dragged to %f pixels is %i wide', (px, width) => {
  const { getState: app } = openWindow();
  app().setLeftSidebarWidth(px);
  expect(app().leftSidebarWidth).toBe(width);
});

test('a drag that changes nothing wakes nobody', () => {
  const { getState: app, subscribe } = openWindow();
  const listener = vi.fn();
  subscribe(listener);
  app().setLeftSidebarWidth(300.4);
  app().setLeftSidebarCollapsed(false);
  expect(listener).not.toHaveBeenCalled();
});

test('the project used last comes first, and the hundred latest are remembered', () => {
  const mru = ['a', null, 'b'];
  expect(touchProjectMru(mru, 'a')).toBe(mru);
  expect(touchProjectMru(mru, null)).toEqual([null, 'a', 'b']);
  const full = Array.from({ length: 100 }, (_, index) => `${index}`);
  expect(touchProjectMru(full, 'new')).toEqual(['new', ...full.slice(0, 99)]);
});

test('the first user of an environment inherits the arrangement from before there was one for each', () => {
  const { getState: app, setState } = openWindow();
  const inherited = { order: ['p2', 'p1'], collapsed: ['p1'] };
  setState({ environment: 'production', sidebarLayoutByScope: { '__legacy__::production': inherited } });

  app().initSidebarScope('ada');
  expect(app()).toMatchObject({ sidebarProjectOrder: ['p2', 'p1'], collapsedProjectIds: new Set(['p1']) });
  app().toggleProjectCollapsed('p3');
  const ofAda = { order: ['p2', 'p1'], collapsed: ['p1', 'p3'] };
  expect(app().sidebarLayoutByScope).toEqual({ 'ada::production': ofAda });

  app().initSidebarScope('grace');
  expect(app()).toMatchObject({ sidebarProjectOrder: [], collapsedProjectIds: new Set() });
  app().setSidebarProjectOrder(['p3']);
  const ofGrace = { order: ['p3'], collapsed: [] };
  expect(app().sidebarLayoutByScope).toEqual({ 'ada::production': ofAda, 'grace::production': ofGrace });

  app().initSidebarScope(null);
  app().toggleProjectCollapsed('p1');
  expect(app().collapsedProjectIds).toEqual(new Set(['p1']));
  expect(app().sidebarLayoutByScope).toEqual({ 'ada::production': ofAda, 'grace::production': ofGrace });
});
