import { expect, test } from 'vitest';
import { joinTexts } from './join-texts';

test.each([
  ['stored without its last space', 'Trail map', ['Trail', 'Trail map '], 'Trail map for us', 'Trail map for us'],
  ['sent and added to', 'Milk\nBread', ['', 'Milk'], 'Milk\nEggs', 'Milk\nBread\nEggs'],
])('each keeps their own lines when the stored text is %s', (_, stored, known, text, joined) => {
  expect(joinTexts(text, stored, known).split('\n').sort()).toEqual(joined.split('\n').sort());
});
