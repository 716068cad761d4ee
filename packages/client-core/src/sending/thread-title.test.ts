import { expect, test } from 'vitest';
import { titleFromPrompt } from './thread-title';

const FAMILY = '👨‍👩‍👧‍👦';

test.each([
  { name: 'nothing', prompt: '', title: 'New thread' },
  { name: 'fifty letters', prompt: 'a'.repeat(50), title: 'a'.repeat(50) },
  { name: 'one letter more', prompt: 'a'.repeat(51), title: `${'a'.repeat(47)}...` },
  { name: 'an emoji across the cut', prompt: `${'a'.repeat(45)}${FAMILY} home`, title: `${'a'.repeat(45)}...` },
  { name: 'an accent behind the cut', prompt: `${'a'.repeat(46)}e\u0301 ole`, title: `${'a'.repeat(46)}...` },
  { name: 'an emoji before the cut', prompt: `${FAMILY}${'a'.repeat(50)}`, title: `${FAMILY}${'a'.repeat(36)}...` },
])('$name makes a title of whole characters', ({ prompt, title }) => {
  expect(titleFromPrompt(prompt)).toBe(title);
});
