/*
 * Checks two records of the git panel's state, both keyed by repository: which files are unfolded,
 * and how often each repository was reported as changed.
 */
import { gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { expect, test } from 'vitest';
import { createAppStore } from '../app-state';
import { selectGitRefreshSeq } from './git-panel-slice';

test('changes unfold for each file, whatever it is called', () => {
  const { getState: app } = createAppStore();
  // Every object inherits a "constructor", so only a check of own keys finds this file closed at
  // first. The second toggle of a.ts removes its key again.
  for (const file of ['constructor', 'a.ts', 'a.ts']) app().toggleGitDiffOpen('d1:/work', file);
  expect(app().gitOpenDiffsByTarget).toEqual({ 'd1:/work': { constructor: true } });
});

test('views of a repository hear when it changed', () => {
  const { getState: app } = createAppStore();
  const target = { deviceId: 'd1', workdir: '/work' };
  app().bumpGitRefresh([gitTargetKey(target)]);
  app().bumpGitRefresh([gitTargetKey(target)]);
  // Only the device differs in the second target, and it still counts from 0.
  expect([selectGitRefreshSeq(app(), target), selectGitRefreshSeq(app(), { ...target, deviceId: 'd2' })]).toEqual([
    2, 0,
  ]);
});
