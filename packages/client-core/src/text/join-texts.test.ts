import { expect, test } from 'vitest';
import { joinTexts } from './join-texts';

test.each([
  ['stored without its last space', 'Trail map', ['Trail', 'Trail map '], 'Trail map for us', 'Trail map for us'],
  ['like one that never arrived', 'Buy the bread', ['', 'Buy the milk'], 'Buy the milk', 'Buy the bread\nBuy the milk'],
  ['like the beginning of one that never arrived', 'Buy bread', ['', 'Buy'], 'Buy milk', 'Buy bread\nBuy milk'],
  ['sent with a begun line and added to', 'Milk\nBread', ['', 'Milk\n'], 'Milk\nEggs', 'Milk\nBread\nEggs'],
  ['sent and added to', 'Milk\nBread', ['', 'Milk'], 'Milk\nEggs', 'Milk\nBread\nEggs'],
  ['without a deletion that never arrived', 'Milk\nEggs\nBread', ['Milk\nEggs', 'Milk'], 'Milk', 'Milk\nBread'],
])('each keeps their own lines when the stored text is %s', (_, stored, known, text, joined) => {
  expect(joinTexts(text, stored, known).split('\n').sort()).toEqual(joined.split('\n').sort());
});
