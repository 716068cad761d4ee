/*
 * Checks when the two hooks read repositories again, with the store's read actions replaced by
 * mocks whose calls are counted.
 */
import { gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { expect, test, vi } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import { useStore } from '../store/app-store';
import { reachability } from '../store/gateway/reachability';
import { openTestWindow } from '../store/test-window';
import { useGitChangesRefresh, useRepositoryRefresh } from './use-git-changes-refresh';

/**
 * Made once, outside the component: the hook's effect depends on the list's identity, so a new
 * list on each render would cause extra reads.
 */
const targets = ['/a', '/b'].map((workdir) => ({ deviceId: 'd', workdir }));

function Changes() {
  useGitChangesRefresh(targets);
  return null;
}

test('changes are read at once, after a tool has touched them, and when the user or the gateway is back', async () => {
  const { app, setApp, setDomain } = openTestWindow({ store: useStore });
  const refreshGitChanges = vi.fn(async () => {});
  setDomain({ refreshGitChanges });
  // Takes the recorded calls out of the mock, so each expectation sees only the reads since the
  // one before.
  const read = () => refreshGitChanges.mock.calls.splice(0).map(([target]: unknown[]) => target);
  const { unmount } = await render(<Changes />);
  expect(read()).toEqual(targets);
  // The second key shares its folder with the first target but not its device, so only `/b` on `d`
  // may be read.
  app().bumpGitRefresh(
    [
      { deviceId: 'd', workdir: '/b' },
      { deviceId: 'e', workdir: '/a' },
    ].map(gitTargetKey),
  );
  // A change elsewhere in the store must add no read.
  setApp({ leftSidebarWidth: 300 });
  expect(read()).toEqual([targets[1]]);
  dispatchEvent(new Event('focus'));
  expect(read()).toEqual(targets);
  reachability.noteOutage();
  reachability.tellOfAnswer();
  await expect.poll(read).toEqual(targets);
  await unmount();
  dispatchEvent(new Event('focus'));
  app().bumpGitRefresh(targets.map(gitTargetKey));
  expect(read()).toEqual([]);
});

test('a repository on show is read after every tool, wherever its thread works', async () => {
  const { app, setDomain } = openTestWindow({ store: useStore });
  const refreshGitLog = vi.fn(async () => {});
  setDomain({ refreshGitLog });
  const [shown = { deviceId: '', workdir: '' }] = targets;
  await renderHook(() => useRepositoryRefresh(shown, 'refreshGitLog'));
  // The key is for neither target, yet the count is two: one read on mounting, one after the tool.
  app().bumpGitRefresh(['d\0/']);
  expect(refreshGitLog.mock.calls).toHaveLength(2);
});
