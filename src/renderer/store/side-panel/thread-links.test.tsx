import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useStore } from '../app-store';
import { openTestWindow } from '../test-window';
import { selectSidePanelForThread } from './side-panel-slice';
import { useThreadLinks } from './thread-links';

test('what a thread mentions opens in the side panel beside it', async () => {
  const { app, setApp } = openTestWindow({ store: useStore, threads: [testThread(1, 1)] });
  setApp({ defaultWorkdir: '/home/ada' });
  const { result } = await renderHook(() => useThreadLinks(idOf(1)));
  const { openFile, openFileOnDevice, openMemoryNote, openReference, openBlob } = result.current;
  openFile('notes.md');
  openFile('docs/');
  openFileOnDevice(idOf(2), '/src', 'directory');
  openMemoryNote('people/ada.md');
  openReference('linear', 'VRN-7', 'The map is slow');
  openBlob('6a1f0c52-6d0e', null, null);

  const { open, tabs } = selectSidePanelForThread(app(), idOf(1));
  expect(open).toBe(true);
  expect(tabs.map(({ label, content }) => [label, content])).toEqual([
    ['notes.md', { kind: 'file', path: '/home/ada/notes.md' }],
    ['docs', { kind: 'directory', path: '/home/ada/docs/' }],
    ['src', { kind: 'directory', path: '/src', deviceId: idOf(2) }],
    ['ada', { kind: 'memoryNote', path: 'people/ada.md' }],
    ['The map is slow', { kind: 'reference', refKind: 'linear', refKey: 'VRN-7' }],
    ['6a1f0c52…', { kind: 'blob', blobId: '6a1f0c52-6d0e', name: '6a1f0c52…', mimeType: '' }],
  ]);
});
