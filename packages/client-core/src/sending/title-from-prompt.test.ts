import { expect, test } from 'vitest';
import { titleFromPrompt } from './title-from-prompt';

test.each([
  { name: 'nothing', prompt: '', title: 'New thread' },
  { name: 'fifty letters', prompt: 'a'.repeat(50), title: 'a'.repeat(50) },
  { name: 'one letter more', prompt: 'a'.repeat(51), title: `${'a'.repeat(47)}...` },
  { name: 'an emoji across the cut', prompt: `${'a'.repeat(46)}😀 home`, title: `${'a'.repeat(46)}...` },
])('$name makes a title', ({ prompt, title }) => {
  expect(titleFromPrompt(prompt)).toBe(title);
});
