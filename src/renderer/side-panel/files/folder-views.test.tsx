import { gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { installDeviceOpsPlatform } from '@vorn/toolbox-protocol/device-ops-platform';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createBridgeStandIn } from '../../gallery/bridge-stand-in';
import { useStore } from '../../store/app-store';
import { fileStore } from '../../store/files/file-store';
import { openTestWindow } from '../../store/test-window';
import { FileViewer } from './file-viewer';
import '../../styles/app.css';

const CODE = { deviceId: 'server', workdir: '/code' };
const FILE = { staged: null, unstaged: 'modified', origPath: null, additions: 1, deletions: 1, patch: null } as const;
const entries = Array.from({ length: 100 }, (_, index) => ({
  ...{ path: `src/${index}.ts`, binary: false, patchOmitted: false },
  ...FILE,
}));

/** Shows a path of a device on which "/code" is a repository with many changes. */
async function show(path: string) {
  const read: string[] = [];
  const device = { isAway: false };
  const note = (what: string) => async () => void read.push(what);
  installDeviceOpsPlatform({
    rest: {},
    json: async (_: string, url: string) => {
      read.push('files');
      if (device.isAway) throw new Error('away');
      return url.endsWith('fs.list')
        ? { variant: 'entries', entries: [], next_cursor: null }
        : { variant: path === CODE.workdir ? 'not_a_file' : 'not_found' };
    },
  } as never);
  vi.stubGlobal('desktopBridge', createBridgeStandIn({}));
  const { setDomain } = openTestWindow({ store: useStore, answer: () => [] });
  const head = { branch: 'main', headOid: '1', inProgress: null, upstream: null };
  const listing = { variant: 'working_tree' as const, root: '/code', entries, truncatedAt: null, ...head };
  setDomain({
    gitChangesByTarget: new Map([[gitTargetKey(CODE), { kind: 'ready', data: listing }]]),
    gitLogByTarget: new Map([[gitTargetKey(CODE), { kind: 'not-a-repo' }]]),
    refreshGitChanges: note('changes'),
    refreshGitLog: note('history'),
  });
  const { unmount } = await render(
    <div className="flex h-[400px] flex-col">
      <FileViewer threadId="t" tabId="1" path={path} deviceId="server" kind="file" />
    </div>,
  );
  onTestFinished(async () => {
    await unmount();
    fileStore().clear();
  });
  return { read, device };
}

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a folder leads from its files to its changes and its history, and each is left as it was', async () => {
  const { read } = await show(CODE.workdir);
  await button('Changes').click();
  const file = page.getByRole('button', { name: / 0\.ts/ });
  await expect.element(file).toBeVisible();
  const scroller = file.element().closest('.overflow-y-auto') as Element;
  scroller.scrollTop = 500;

  await button('History').click();
  await expect.element(page.getByText('No git repository in this working directory.')).toBeVisible();
  read.length = 0;
  await button('Refresh').click();
  await button('Files').click();
  await button('Refresh').click();
  await expect.poll(() => read).toEqual(['history', 'files']);
  await expect.element(page.getByText('Empty folder.')).toBeVisible();

  // A view that was hidden may be out of date, and is read again.
  read.length = 0;
  await button('Changes').click();
  await expect.poll(() => read).toEqual(['changes']);
  await button('Refresh').click();
  expect([read.length, scroller.scrollTop, scroller.checkVisibility()]).toEqual([2, 500, true]);
});

test('what is no folder has nothing to switch', async () => {
  await show('/code/gone.ts');
  await expect.element(page.getByText('Path not found on this machine.')).toBeVisible();
  expect(button('Changes').elements()).toEqual([]);
});

test('a copy that could not be read anew says so between the header and the files', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { device } = await show(CODE.workdir);
  const files = page.getByText('Empty folder.');
  await expect.element(files).toBeVisible();
  device.isAway = true;
  await button('Refresh').click();
  const notice = page.getByText("Couldn't refresh — showing a cached copy.");
  await expect.element(notice).toBeVisible();
  const tops = [button('Refresh'), notice, files].map((one) => one.element().getBoundingClientRect().top);
  expect(tops).toEqual(tops.toSorted((a, b) => a - b));
});
