/*
 * Runs the marker expressions over one text, then checks how the text inside a marker is taken
 * apart: a citation into kind and key, which look up an item, and a file reference into device and
 * path.
 */
import { expect, test } from 'vitest';
import {
  BLOB_MARKER_SOURCE,
  CITATION_RUN_SOURCE,
  CITATION_TOKEN_SOURCE,
  FILE_MARKER_SOURCE,
  parseFileReference,
  parseRefToken,
  resolveToken,
} from './markers';

test('each marker in a text is found by its own expression', () => {
  const id = '3f1c2b4a-0000-4000-8000-00000000000A';
  // "fileref:" is excluded by the lookahead, and "two words" by its space, though a file path may
  // hold one.
  const text = `See ⟦web:3⟧ ⟦abc⟧, ⟦file:/src/my file.c⟧, ⟦blob:${id}⟧ and ⟦fileref:x⟧⟦two words⟧⟦linear:ENG-12⟧.`;
  // The expression for runs captures nothing, so the whole match stands in.
  const find = (source: string) => Array.from(text.matchAll(new RegExp(source, 'g')), (match) => match[1] ?? match[0]);
  expect(find(CITATION_TOKEN_SOURCE)).toEqual(['web:3', 'abc', 'linear:ENG-12']);
  expect(find(CITATION_RUN_SOURCE)).toEqual(['⟦web:3⟧ ⟦abc⟧', '⟦linear:ENG-12⟧']);
  expect(find(FILE_MARKER_SOURCE)).toEqual(['/src/my file.c']);
  expect(find(BLOB_MARKER_SOURCE)).toEqual([id]);
});

// A kind is lowercase and at most 32 characters long, and something must follow the colon;
// otherwise the whole token is the key.
test.each([
  ['web:https://x', 'web', 'https://x'],
  ['github_pr:1', 'github_pr', '1'],
  ['Web:1', null, 'Web:1'],
  ['a-b:1', null, 'a-b:1'],
  [`${'k'.repeat(33)}:1`, null, `${'k'.repeat(33)}:1`],
  ['web:', null, 'web:'],
])('the token %j', (token, kind, key) => {
  expect(parseRefToken(token)).toEqual({ kind, key });
});

test('a token finds an item by its key, when the kind agrees', () => {
  const item = { kind: 'web', id: 'abc', data: {} };
  const exact = { kind: 'other', id: 'linear:1', data: {} };
  const registry = new Map([
    ['abc', item],
    ['linear:1', exact],
  ]);
  expect(resolveToken(registry, 'abc')).toBe(item);
  expect(resolveToken(registry, 'web:abc')).toBe(item);
  expect(resolveToken(registry, 'linear:abc')).toBeUndefined();
  // The full token is looked up first, so the item's own kind, "other", is not compared.
  expect(resolveToken(registry, 'linear:1')).toBe(exact);
  expect(resolveToken(registry, 'web:none')).toBeUndefined();
});

// "C:" would also pass as a device's name, so absolute paths are recognised before devices.
test.each([
  [' /a b.txt ', { device: null, path: '/a b.txt' }],
  ['C:\\a.txt', { device: null, path: 'C:\\a.txt' }],
  ['laptop:/home/u/a.txt', { device: 'laptop', path: '/home/u/a.txt' }],
  ['pc:C:\\a.txt', { device: 'pc', path: 'C:\\a.txt' }],
  ['laptop:src/a.txt', null],
  ['src/a.txt', null],
])('the file reference %j', (spec, reference) => {
  expect(parseFileReference(spec)).toEqual(reference);
});
