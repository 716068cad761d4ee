import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { installDeviceOpsPlatform } from '@vorn/toolbox-protocol/device-ops-platform';
import { expect, test, vi } from 'vitest';
import { fileStore } from '../files/file-store';
import { fileRef } from '../files/resource-ref';
import { openTestWindow } from '../test-window';
import { openTabForTarget } from './side-panel-content';
import { selectSidePanelForThread } from './side-panel-slice';

const [THREAD, HERE, LAPTOP] = [1, 11, 12].map(idOf) as [string, string, string];

test.each([
  [{ surface: 'directory', deviceId: null, path: '/' }, '/', { kind: 'directory', path: '/' }],
  [{ surface: 'file', deviceId: HERE, path: '/a/b.txt' }, 'b.txt', { kind: 'file', path: '/a/b.txt', deviceId: HERE }],
  [{ surface: 'memoryNote', path: 'notes/plan.md' }, 'plan', { kind: 'memoryNote', path: 'notes/plan.md' }],
  [
    { surface: 'blob', blobId: 'b', name: 'a.png', mimeType: 'image/png' },
    'a.png',
    { kind: 'blob', blobId: 'b', name: 'a.png', mimeType: 'image/png' },
  ],
] as const)('the tab for %o is labelled %s', (target, label, content) => {
  openTestWindow().setDomain({ currentDeviceId: HERE });
  expect(openTabForTarget(target)).toEqual({ content, label });
});

test('only what the agent opens now comes to the front', () => {
  const { app, emit } = openTestWindow({ threads: [testThread(1, 1)] });
  const panel = () => {
    const { tabs, activeTabId, open } = selectSidePanelForThread(app(), THREAD);
    return { tabs: tabs.length, active: tabs.findIndex(({ id }) => id === activeTabId), open };
  };
  const open = (path: string, live: boolean) =>
    emit('toolArtifactSurfaced', { threadId: THREAD, target: { surface: 'file', deviceId: null, path }, live });
  open('/a', false);
  expect(panel()).toEqual({ tabs: 1, active: -1, open: false });
  open('/b', true);
  expect(panel()).toEqual({ tabs: 2, active: 1, open: false });
  app().openPage({ type: 'thread', id: THREAD });
  open('/a', true);
  expect(panel()).toEqual({ tabs: 2, active: 0, open: true });
});

test('views of the thread’s repositories hear that one may have changed', () => {
  const participants = [{ device_id: LAPTOP, roles: [], workdir: '/far' }];
  const { app, setApp, setDomain, emit } = openTestWindow({ threads: [testThread(1, 1, { participants })] });
  setApp({ defaultWorkdir: '/home/ada' });
  setDomain({ currentDeviceId: HERE });
  emit('gitStateTouched', { threadId: THREAD });
  expect(Object.values(app().gitRefreshSeqByTarget)).toEqual([1, 1]);
});

test('once an agent rests, a repository may have changed, whatever became of its commands', () => {
  const { app, setApp, setDomain, emit } = openTestWindow({ threads: [testThread(1, 1)] });
  setApp({ defaultWorkdir: '/home/ada' });
  setDomain({ currentDeviceId: HERE });
  emit('threadTransitioned', { threadId: THREAD, status: 'running' });
  expect(app().gitRefreshSeqByTarget).toEqual({});
  emit('threadTransitioned', { threadId: THREAD, status: 'cancelled' });
  expect(app().gitRefreshSeqByTarget).toEqual({ [`${HERE}\0/home/ada`]: 1 });
});

test('a file that is shown is read once for all that a history tells of it, whatever this machine is called', async () => {
  vi.stubGlobal('desktopBridge', { watchFile() {}, unwatchFile() {}, onFileChanged: () => () => {} });
  const invoke = vi.fn(async () => ({ kind: 'result' as const, result: { variant: 'not_found' } }));
  installDeviceOpsPlatform({ localInvoke: { route: () => ({ deviceId: HERE, workdir: '/' }), invoke } } as never);
  const { setDomain, emit } = openTestWindow({ threads: [testThread(1, 1)] });
  setDomain({ currentDeviceId: HERE });
  const stop = fileStore().subscribe(fileRef(HERE, '/a/b'), () => {});
  for (let edit = 0; edit < 300; edit++) {
    emit('deviceFsTouched', { threadId: THREAD, deviceId: edit % 2 ? HERE : null, path: '/a/b' });
  }
  await vi.waitFor(() => expect(invoke).toHaveBeenCalled());
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(invoke).toHaveBeenCalledOnce();
  stop();
});
