import { expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { EditorSession } from '../../store/files/editing/editor-session';
import { createTestFile } from '../../store/files/editing/test-file';
import { openTestWindow } from '../../store/test-window';
import { useSave } from './use-save';

test('with autosave, a file in which others wrote in the same place is saved at once and without a question', async () => {
  const { setApp } = openTestWindow({ store: useStore });
  setApp({ fileAutoSave: true });
  const disk = createTestFile('count = 10');
  const session = new EditorSession({
    file: disk.file,
    seedText: 'count = 10',
    autoSave: true,
    onFlags: () => {},
    onSaveFailed: () => {},
  });
  const { result } = await renderHook(() => useSave({ session, filename: 'a', onSaveBlocked: () => {} }));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());

  session.edit('counter = 10');
  disk.put('total = 10');
  const isRead = session.sync();
  await vi.advanceTimersByTimeAsync(200);
  await isRead;
  expect(session.getSnapshot().conflicted).toBe(true);
  const [save] = result.current;
  save();
  await vi.advanceTimersByTimeAsync(200);
  expect(disk.text).toBe('counter = 10');
  expect(result.current[1]).toBe(false);
});
