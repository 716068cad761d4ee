import { expect, onTestFinished, test, vi } from 'vitest';
import { openTestWindow } from '../test-window';
import { joinTexts } from './join-texts';
import { finishText, keepTyped, type SaveText } from './text-saves';

test('a text that is written on while its earlier versions are saved slowly is stored as it stands', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  openTestWindow();
  let stored = '';
  let saving = Promise.resolve(true);
  const save: SaveText = (text, unsaved) => {
    saving = saving.then(async () => {
      await new Promise((done) => setTimeout(done, 15_000));
      stored = joinTexts(text, stored, unsaved);
      return true;
    });
    return saving;
  };
  for (const text of ['Good', 'Good answer', 'A good answer']) {
    keepTyped('comment', text, '', save, { joins: true });
    void finishText('comment');
    await vi.advanceTimersByTimeAsync(11_000);
  }
  await vi.advanceTimersByTimeAsync(60_000);
  expect(stored).toBe('A good answer');
});
