import { expect, test } from 'vitest';
import { characterStart, type Reveal, stepReveal } from './use-streaming-text';

/** Returns after how many seconds this many characters of a text are shown, if the text came at once. */
function secondsUntil(shown: number, length: number) {
  let reveal: Reveal = { position: 0, velocity: 0 };
  let frames = 0;
  for (; reveal.position < shown; frames += 1) reveal = stepReveal(reveal, length, 1000 / 60);
  return frames / 60;
}

test('a text that comes at once flows in, fast at first, and comes to its end', () => {
  expect(secondsUntil(540, 600)).toBeCloseTo(1.6, 1);
  expect(secondsUntil(600, 600)).toBeCloseTo(3.4, 0);
  expect(secondsUntil(10, 10)).toBeCloseTo(1.2, 1);
});

test('a late frame makes no leap, and a text that is begun anew shows no more than there is', () => {
  const start = { position: 10, velocity: 100 };
  expect(stepReveal(start, 600, 500)).toEqual(stepReveal(start, 600, 32));
  expect(stepReveal({ position: 300, velocity: 100 }, 4, 16).position).toBe(4);
});

test.each([
  ['a family', '👨‍👩‍👧‍👦'],
  ['a flag', '🇳🇴'],
  ['a letter with an accent of its own', 'e\u0301'],
  ['a hand with its colour', '👍🏽'],
])('%s is shown whole or not at all', (_, character) => {
  const text = `${'so '.repeat(30)}${character} it is`;
  const start = 90;
  for (let index = start; index < start + character.length; index++) expect(characterStart(text, index)).toBe(start);
  expect(characterStart(text, start + character.length)).toBe(start + character.length);
});
