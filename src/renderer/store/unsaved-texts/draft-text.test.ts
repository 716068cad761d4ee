import { expect, test, vi } from 'vitest';
import { useStore } from '../app-store';
import { openTestWindow } from '../test-window';
import { draftText, saveTitle } from './draft-text';

test('of two titles, only the later one comes back when neither can be saved', async () => {
  const place = 'threadTitle:1';
  const refusals: (() => void)[] = [];
  const refuseLater = () => new Promise<boolean>((answer) => refusals.push(() => answer(false)));
  openTestWindow({ store: useStore });
  void saveTitle(place, 'Ferries', refuseLater);
  await vi.waitUntil(() => refusals.length === 1);
  const second = saveTitle(place, 'Boats', refuseLater);
  refusals[0]?.();
  await vi.waitUntil(() => refusals.length === 2);
  refusals[1]?.();
  await second;
  expect(draftText(place)).toBe('Boats');
});
