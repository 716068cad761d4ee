import { joinTexts } from '@vorn/client-core/text/join-texts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { reachability } from '../gateway/reachability';
import { openTestWindow } from '../test-window';
import { finishText, keepTyped, type SaveText } from './text-saves';

/** A comment that is stored one save after another, each as this says. */
function openComment(storeNext: (write: () => void) => Promise<boolean>) {
  vi.useFakeTimers();
  vi.stubGlobal('navigator', { locks: { request: (_: string, save: () => Promise<void>) => save() } });
  onTestFinished(() => void vi.useRealTimers());
  openTestWindow();
  let stored = '';
  let saving = Promise.resolve(true);
  const save: SaveText = (text, known) => {
    saving = saving.then(() => storeNext(() => (stored = joinTexts(text, stored, known))));
    return saving;
  };
  return {
    stored: () => stored,
    async write(text: string) {
      keepTyped('comment:1:1', text, '', save, {});
      void finishText('comment:1:1');
      await vi.advanceTimersByTimeAsync(11_000);
    },
  };
}

test('a text that is written on while its earlier versions are saved slowly is stored as it stands', async () => {
  const { write, stored } = openComment(async (store) => {
    await new Promise((done) => setTimeout(done, 15_000));
    store();
    return true;
  });
  for (const text of ['Good', 'Good answer', 'A good answer']) await write(text);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(stored()).toBe('A good answer');
});

test('a text that is changed and changed back while it is saved slowly is stored as at first, also if its last save fails', async () => {
  let count = 0;
  const { write, stored } = openComment(async (store) => {
    await new Promise((done) => setTimeout(done, 15_000));
    if (++count === 3) return false;
    store();
    return true;
  });
  for (const text of ['Good', 'Bad', 'Good']) await write(text);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(stored()).toBe('Bad');
  reachability.noteOutage();
  reachability.tellOfAnswer();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(stored()).toBe('Good');
});

test('a text whose first save lost its answer, and whose second one failed, is stored as it stands', async () => {
  const outcomes = ['answer lost', 'failed'];
  const { write, stored } = openComment(async (store) => {
    const outcome = outcomes.shift();
    if (outcome !== 'failed') store();
    return outcome === undefined;
  });
  for (const text of ['Good', 'Good answer', 'A good answer']) await write(text);
  expect(stored()).toBe('A good answer');
});
