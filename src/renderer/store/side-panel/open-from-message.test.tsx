/*
 * Renders the hook that gives a thread's texts their link actions, and checks what these open in
 * that thread's side panel. The test window binds the shared app store and answers gateway
 * requests from a function. Actions are called on the hook's result, and their effect is read back
 * from the store or from the hook's next result.
 */
import { idOf, testThread, timeOf } from '@vorn/client-core/threads/test-threads';
import { VDeviceSchema } from '@vorn/gateway-api/devices';
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useStore } from '../app-store';
import { openTestWindow } from '../test-window';
import { useThreadLinks } from './open-from-message';
import { selectSidePanelForThread } from './side-panel-slice';

test('what a thread mentions opens in the side panel beside it', async () => {
  const { app, setApp } = openTestWindow({ store: useStore, threads: [testThread(1, 1)] });
  // Relative paths are resolved against this folder, so notes.md becomes /home/ada/notes.md.
  setApp({ defaultWorkdir: '/home/ada' });
  const { result } = await renderHook(() => useThreadLinks(idOf(1)));
  const { openFile, openFileOnDevice, openMemoryNote, openReference, openBlob } = result.current;
  openFile('notes.md');
  // The trailing slash makes this a directory. It stays in the path but not in the label.
  openFile('docs/');
  openFileOnDevice(idOf(2), '/src', 'directory');
  // The label is the file's name without folder and extension: people/ada.md gives "ada".
  openMemoryNote('people/ada.md');
  openReference('linear', 'VRN-7', 'The map is slow');
  openBlob(idOf(3), 'chart.png', 'image/png');

  const { open, tabs } = selectSidePanelForThread(app(), idOf(1));
  expect(open).toBe(true);
  expect(tabs.map(({ label, content }) => [label, content])).toEqual([
    ['notes.md', { kind: 'file', path: '/home/ada/notes.md' }],
    ['docs', { kind: 'directory', path: '/home/ada/docs/' }],
    ['src', { kind: 'directory', path: '/src', deviceId: idOf(2) }],
    ['ada', { kind: 'memoryNote', path: 'people/ada.md' }],
    ['The map is slow', { kind: 'reference', refKind: 'linear', refKey: 'VRN-7' }],
    ['chart.png', { kind: 'blob', blobId: idOf(3), name: 'chart.png', mimeType: 'image/png' }],
  ]);
});

test('a stored file that a text names by its id alone opens under its own name', async () => {
  // Written with the gateway's field names, since it serves as the body of an answer.
  const blob = {
    blob_id: idOf(3),
    name: 'chart.png',
    mime_type: 'image/png',
    byte_size: 9,
    url: '',
    created_at: timeOf(0),
  };
  const { app, calls } = openTestWindow({
    store: useStore,
    threads: [testThread(1, 1)],
    // Requests for the list of blobs get this one, and all others an empty object.
    answer: ({ path }) => (path.endsWith('/blobs') ? [blob] : {}),
  });
  const { result } = await renderHook(() => useThreadLinks(idOf(1)));
  const labels = () => selectSidePanelForThread(app(), idOf(1)).tabs.map(({ label }) => label);
  // With neither name nor type given, the name must come from the gateway's list.
  result.current.openBlob(idOf(3), null, null);
  await expect.poll(labels).toEqual(['chart.png']);
  result.current.openBlob('6a1f0c52-6d0e', null, null);
  // The list doesn't have this id, so the label is its first eight characters and an ellipsis.
  await expect.poll(labels).toEqual(['chart.png', '6a1f0c52…']);
  // Each of the two calls asked for the list once.
  expect(calls.filter(({ path }) => path.endsWith('/blobs'))).toHaveLength(2);
});

test('news of a device changes nothing for texts that name it, but a new name does', async () => {
  const { setDomain } = openTestWindow({ store: useStore, threads: [testThread(1, 1)] });
  const device = VDeviceSchema.parse({
    device_id: idOf(2),
    slug: 'attic',
    is_worker: false,
    is_online: true,
    tool_approval_policy: 'always_ask',
    updated_at: timeOf(0),
  });
  setDomain({ devices: [device] });
  const { result } = await renderHook(() => useThreadLinks(idOf(1)));
  const before = result.current;
  // A new device object with the same id and slug, as when only its last sign of life changes.
  setDomain({ devices: [{ ...device, lastSeenAt: timeOf(9) }] });
  // Gives an unwanted draw time to happen. Without the wait, the comparison could pass too early.
  await new Promise((resolve) => setTimeout(resolve, 50));
  // Compared by identity, so what depends on this result isn't drawn again for such news.
  expect(result.current).toBe(before);
  setDomain({ devices: [{ ...device, slug: 'cellar' }] });
  await expect.poll(() => result.current.resolveDeviceSlug('cellar')?.deviceId).toBe(device.deviceId);
  // The old name is gone as soon as the new one resolves.
  expect(result.current.resolveDeviceSlug('attic')).toBeNull();
});
