import { idOf, timeOf } from '@vorn/client-core/threads/test-threads';
import type { VDevice } from '@vorn/gateway-api/devices';
import { VProjectSchema } from '@vorn/gateway-api/projects';
import type { OpenDialogResult } from '@vorn/shared/bridge';
import { installDeviceOpsPlatform } from '@vorn/toolbox-protocol/device-ops-platform';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createBridgeStandIn, raiseBridgeEvent } from '../../gallery/bridge-stand-in';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { openTestWindow } from '../../store/test-window';
import { ProjectWorkdirPills } from './project-folders';
import '../../styles/app.css';

const [PROJECT, HERE, WORKER, GONE] = [1, 11, 12, 13].map(idOf) as [string, string, string, string];
const NO_REPOSITORY = { isRepo: false, root: null, branch: null, headPath: null };

const device = (deviceId: string, rest: Partial<VDevice>) =>
  ({ deviceId, hostname: null, os: 'linux', isWorker: false, ...rest }) as VDevice;

const projectIn = (workdirs: Record<string, string>, version = 0) => ({
  id: PROJECT,
  name: 'Skerry',
  updated_at: timeOf(version),
  devices: Object.entries(workdirs).map(([device_id, workdir]) => ({ device_id, workdir })),
});

function ProjectPage() {
  const project = useVornStore((state) => state.projects[0]);
  return project && <ProjectWorkdirPills project={project} />;
}

/** Opens the page of a project with these folders. `heads` has the branch of each local repository, by its path. */
async function showProject(workdirs: Record<string, string>, heads: Record<string, string | null> = {}) {
  const dialogs: ((result: OpenDialogResult) => void)[] = [];
  const reads: (() => void)[] = [];
  const watched: string[] = [];
  vi.stubGlobal(
    'desktopBridge',
    createBridgeStandIn({
      showOpenDialog: () => new Promise((choose) => dialogs.push(choose)),
      gitDetect: async (root) =>
        root in heads ? { isRepo: true, root, branch: null, headPath: `${root}/.git/HEAD` } : NO_REPOSITORY,
      watchFile: async (path) => void watched.push(path),
      unwatchFile: async (path) => void watched.splice(watched.indexOf(path), 1),
    }),
  );
  /** Answers with the state that a repository has now. The answer arrives when the test lets it. */
  const invoke = ({ input }: { input: object }) => {
    const { path } = input as { path: string };
    const counts = { staged_count: 0, unstaged_count: 0, untracked_count: 0 };
    const state = { variant: 'state', root: path, branch: heads[path], head_oid: null, in_progress: null, ...counts };
    const result = path in heads ? { ...state, upstream: null } : { variant: 'not_a_repo' };
    return new Promise((resolve) => reads.push(() => resolve({ kind: 'result', result })));
  };
  installDeviceOpsPlatform({ localInvoke: { route: () => ({ deviceId: HERE, workdir: '/' }), invoke } } as never);

  const opened = openTestWindow({
    store: useStore,
    answer: ({ body }) => ({ project: { ...projectIn({}, 9), ...(body as object) } }),
  });
  opened.setDomain({
    currentDeviceId: HERE,
    devices: [
      device(HERE, { hostname: 'skerry', formFactor: 'laptop' }),
      device(WORKER, { isWorker: true, hostname: 'w1' }),
    ],
  });
  const push = (changed: Record<string, string>, version: number) =>
    opened.domain().applyProjectUpdated(VProjectSchema.parse(projectIn(changed, version)));
  push(workdirs, 0);
  const { container, unmount } = await render(<ProjectPage />);
  onTestFinished(unmount); // before the session ends
  return { ...opened, container, unmount, dialogs, reads, watched, push };
}

test('the folder chosen for this machine joins those that the project has by then', async () => {
  const { calls, container, dialogs, push } = await showProject({ [GONE]: '/srv/old', [HERE]: '/home/ada/code' });
  expect(container).toHaveTextContent('/srv/old~/code');
  const button = page.getByRole('button');
  await expect.element(button).toHaveAccessibleName('Change working directory on skerry');
  expect(button.element().querySelector('.lucide-monitor')).toBeVisible(); // as for any Linux

  await button.click();
  await button.click();
  expect(dialogs).toHaveLength(1);
  dialogs[0]?.({ canceled: true, filePaths: [] });
  await expect.poll(() => button.click().then(() => dialogs.length)).toBe(2);
  const saves = () =>
    calls.filter(({ path }) => path === `/api/projects/${PROJECT}`).map(({ method, body }) => [method, body]);
  expect(saves()).toEqual([]);

  push({ [GONE]: '/srv/new', [HERE]: '/home/ada/code', [WORKER]: '/work' }, 1);
  dialogs[1]?.({ canceled: false, filePaths: ['/home/ada/site'] });
  await expect.element(button).toHaveTextContent('~/site');
  expect(saves()).toEqual([
    [
      'PATCH',
      {
        devices: [
          { device_id: GONE, workdir: '/srv/new' },
          { device_id: HERE, workdir: '/home/ada/site' },
          { device_id: WORKER, workdir: '/work' },
        ],
      },
    ],
  ]);
});

test('the branch follows the repository, whatever order its reads end in', async () => {
  const heads: Record<string, string | null> = { '/a': 'main' };
  const { container, unmount, reads, watched, push } = await showProject({ [HERE]: '/a', [WORKER]: '/a' }, heads);
  const goTo = async (branch: string | null) => {
    heads['/a'] = branch;
    raiseBridgeEvent('onFileChanged', '/a/.git/HEAD');
    const known = reads.length;
    await expect.poll(() => reads.length).toBe(known + 1);
  };
  await expect.poll(() => reads.length).toBe(1);
  await goTo('topic');
  reads[1]?.();
  await expect.poll(() => container.textContent).toBe('/atopic/a');
  reads[0]?.();
  await goTo(null);
  expect(container).toHaveTextContent('/atopic/a');
  reads[2]?.();
  await expect.poll(() => container.textContent).toBe('/adetached/a');
  expect(watched).toEqual(['/a/.git/HEAD']);

  push({ [HERE]: '/plain' }, 1);
  await expect.poll(() => reads.length).toBe(4);
  reads[3]?.();
  await expect.poll(() => container.textContent).toBe('/plain');
  expect(watched).toEqual([]);

  push({ [HERE]: '/a' }, 2);
  await expect.poll(() => watched).toEqual(['/a/.git/HEAD']);
  await unmount();
  expect(watched).toEqual([]);
});
