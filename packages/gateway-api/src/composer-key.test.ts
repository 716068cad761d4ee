/*
 * Checks the keys made for each composer scope, and what is read back from them.
 */
import { expect, test } from 'vitest';
import { isCreateReasoningKey, makeComposerKey, reasoningKey, scopeFromComposerKey } from './composer-key';

test.each([
  { scope: 'thread', key: 'thread:42', reasoning: 'thread:42::m', create: false },
  { scope: 'newThread', key: 'newThread:tab', reasoning: 'create::m', create: true },
  { scope: 'home', key: 'home', reasoning: 'create::m', create: true },
] as const)('the composer of scope $scope', ({ scope, key, reasoning, create }) => {
  // Tab and thread are both passed for each scope, so the expected keys also show which of the two
  // a scope ignores.
  expect(makeComposerKey(scope, 'tab', '42')).toBe(key);
  expect(scopeFromComposerKey(key)).toBe(scope);
  expect(reasoningKey(key, 'm')).toBe(reasoning);
  expect(isCreateReasoningKey(reasoning)).toBe(create);
});

test('without a tab and without a model', () => {
  expect(reasoningKey(makeComposerKey('newThread', null), null)).toBe('create::auto');
});
