import { expect, test } from 'vitest';
import { draftText, saveTitle } from './draft-text';

test('of two titles, only the later one comes back when neither can be saved', async () => {
  const place = 'threadTitle:1';
  const refusals: (() => void)[] = [];
  const refuseLater = () => new Promise<boolean>((answer) => refusals.push(() => answer(false)));
  const first = saveTitle(place, 'Ferries', refuseLater);
  const second = saveTitle(place, 'Boats', refuseLater);
  refusals[0]?.();
  await first;
  expect(draftText(place)).toBe('');
  refusals[1]?.();
  await second;
  expect(draftText(place)).toBe('Boats');
});
