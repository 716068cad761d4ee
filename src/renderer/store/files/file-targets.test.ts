import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { VDeviceSchema } from '@vorn/gateway-api/devices';
import { VProjectSchema } from '@vorn/gateway-api/projects';
import { expect, test } from 'vitest';
import { storeView } from '../store-view';
import { openTestWindow } from '../test-window';
import {
  deviceHomeTarget,
  parentPath,
  resolveFileOpenTarget,
  resolveFileTargetForDevice,
  selectGitTargetsForThread,
  typedPathTarget,
} from './file-targets';

const [HERE, LAPTOP, WORKER] = [11, 12, 13].map(idOf) as [string, string, string];
const [PROJECT, EVERYWHERE, EMPTY, BARE] = [21, 22, 23, 24].map(idOf) as [string, string, string, string];
const THREAD = idOf(1);

const device = (device_id: string, fields: object = {}) =>
  VDeviceSchema.parse({ device_id, slug: '', is_worker: false, is_online: true, updated_at: '2026-01-01', ...fields });
const project = (id: string, workdirs: Record<string, string>) =>
  VProjectSchema.parse({
    id,
    updated_at: '2026-01-01',
    devices: Object.entries(workdirs).map(([device_id, workdir]) => ({ device_id, workdir })),
  });

/** A thread that works in these folders, by device id, and a window on the machine HERE. */
function openThread({ projectId, workdirs = {} }: { projectId?: string; workdirs?: Record<string, string> } = {}) {
  const participants = Object.entries(workdirs).map(([device_id, workdir]) => ({ device_id, roles: [], workdir }));
  const window = openTestWindow({ threads: [testThread(1, 1, { project_id: projectId, participants })] });
  window.setApp({ defaultWorkdir: '/home/ada' });
  window.setDomain({
    currentDeviceId: HERE,
    devices: [device(HERE), device(LAPTOP, { default_workdir: '/laptop' }), device(WORKER, { is_worker: true })],
    projects: [
      project(PROJECT, { [LAPTOP]: '/laptop/app', [WORKER]: '/worker/app' }),
      project(EVERYWHERE, { [LAPTOP]: '/laptop/app', [HERE]: '/here/app' }),
      project(EMPTY, {}),
      project(BARE, { [HERE]: '' }),
    ],
  });
  return window;
}

test.each([
  ['by the folder in which the agent works', { workdirs: { [HERE]: '/agent' } }, 'a.txt', null, '/agent/a.txt'],
  ['by this machine’s folder', {}, ' docs/a.txt ', null, '/home/ada/docs/a.txt'],
  ['as it is when it is absolute', {}, ' ~/a.txt', null, '~/a.txt'],
  ['by the project’s folder here', { projectId: EVERYWHERE }, 'a.txt', null, '/here/app/a.txt'],
  ['on the project’s worker', { projectId: PROJECT }, 'a.txt', WORKER, '/worker/app/a.txt'],
  ['there too when it is absolute', { projectId: PROJECT }, '/a.txt', WORKER, '/a.txt'],
  [
    'by the agent’s folder on the worker',
    { projectId: PROJECT, workdirs: { [WORKER]: '/agent' } },
    'a.txt',
    WORKER,
    '/agent/a.txt',
  ],
  ['as it is where no folder is known', { projectId: EMPTY }, 'a.txt', null, 'a.txt'],
  ['here as well when the project names no folder', { projectId: BARE }, 'a.txt', null, 'a.txt'],
  ['as it is when nothing is known of the project', { projectId: idOf(99) }, 'a.txt', null, 'a.txt'],
])('a path in a text leads %s', (_, thread, path, deviceId, resolved) => {
  openThread(thread);
  expect(resolveFileOpenTarget(storeView(), THREAD, path)).toEqual({ deviceId, path: resolved });
});

test('a path that a tool used leads where the tool ran', () => {
  openThread({ workdirs: { [HERE]: '/agent', [LAPTOP]: '/far' } });
  const resolve = (deviceId: string | null, path: string) =>
    resolveFileTargetForDevice(storeView(), THREAD, deviceId, path);
  expect(resolve(HERE, 'a')).toEqual({ deviceId: null, path: '/agent/a' });
  expect(resolve(null, 'a')).toEqual({ deviceId: null, path: '/agent/a' });
  expect(resolve(LAPTOP, ' a')).toEqual({ deviceId: LAPTOP, path: '/far/ a' });
  expect(resolve(WORKER, 'a')).toEqual({ deviceId: WORKER, path: 'a' });
});

test('browsing a device begins where the thread works, or else where its user does', () => {
  openThread({ workdirs: { [WORKER]: '/agent' } });
  const home = (deviceId: string) => deviceHomeTarget(storeView(), THREAD, deviceId);
  expect(home(WORKER)).toEqual({ deviceId: WORKER, path: '/agent' });
  expect(home(LAPTOP)).toEqual({ deviceId: LAPTOP, path: '/laptop' });
  expect(home(HERE)).toEqual({ deviceId: null, path: '/home/ada' });
  expect(home(idOf(99))).toEqual({ deviceId: idOf(99), path: '~' });
});

test.each([
  [
    'here first, each once',
    { workdirs: { [LAPTOP]: '/far', [HERE]: '/agent' } },
    [
      [HERE, '/agent'],
      [LAPTOP, '/far'],
    ],
  ],
  ['the project’s worker when there is no other', { projectId: PROJECT }, [[WORKER, '/worker/app']]],
  [
    'not the worker when there is another',
    { projectId: PROJECT, workdirs: { [LAPTOP]: '' } },
    [[LAPTOP, '/laptop/app']],
  ],
  ['none without a folder', { projectId: EMPTY }, []],
])('the repositories of a thread: %s', (_, thread, targets) => {
  openThread(thread);
  const expected = targets.map(([deviceId, workdir]) => ({ deviceId, workdir }));
  expect(selectGitTargetsForThread(storeView(), THREAD)).toEqual(expected);
});

test.each([
  ['/a/b/c', '/a/b'],
  ['/a/b/', '/a'],
  ['/a', '/'],
  ['~/x', '~'],
  ['C:\\x', 'C:'],
  ['~', null],
  ['C:', null],
  ['/', null],
  ['a', null],
])('the folder above %s is %s', (path, parent) => {
  expect(parentPath(path)).toBe(parent);
});

test.each([
  ['src/', { path: '/r/src', kind: 'directory' }],
  [' a/b.txt ', { path: '/r/a/b.txt', kind: 'file' }],
  ['./x/', { path: '/r/x', kind: 'directory' }],
  ['../x', { path: '/r/../x', kind: 'file' }],
  ['~', { path: '~', kind: 'directory' }],
  ['~/x', { path: '~/x', kind: 'file' }],
  ['/', { path: '/', kind: 'directory' }],
  ['foo', null],
  ['', null],
])('who types "%s" in /r means %o', (typed, target) => {
  expect(typedPathTarget('/r', typed)).toEqual(target);
});
