import { expect, test } from 'vitest';
import { basename, dirLabel, isAbsolutePath, joinPath, splitPathSegments } from './paths';
import { trimEnds } from './trim';

test.each([
  ['/a/b/', 'b', 'b/'],
  ['C:\\code\\file.txt', 'file.txt', 'file.txt/'],
  ['name', 'name', 'name/'],
  ['/', '', '/'],
])('the name of %j is %j', (path, name, label) => {
  expect(basename(path)).toBe(name);
  expect(dirLabel(path)).toBe(label);
});

test.each([
  ['/a/', './b', '/a/b'],
  ['/a', '//b', '/a/b'],
  ['/a', '.hidden', '/a/.hidden'],
  ['/a/', '', '/a'],
  ['/', 'b', '/b'],
  ['/', '', '/'],
  ['C:\\', '', 'C:\\'],
  ['C:\\code\\', 'src\\a.c', 'C:\\code/src\\a.c'],
])('%j joined with %j is %j', (base, relative, joined) => {
  expect(joinPath(base, relative)).toBe(joined);
});

test.each([
  ['/a', true],
  ['~', true],
  ['~/a', true],
  ['C:\\', true],
  ['c:/a', true],
  ['~user', false],
  ['C:', false],
  ['a/b', false],
  ['', false],
])('%j is absolute: %j', (path, absolute) => {
  expect(isAbsolutePath(path)).toBe(absolute);
});

test('a path splits into names and what leads to them', () => {
  expect(splitPathSegments('/a//b/')).toEqual([
    { name: 'a', path: '/a' },
    { name: 'b', path: '/a//b' },
  ]);
});

test('characters are trimmed at both ends alone', () => {
  expect(trimEnds('--a-b-_', '-_')).toBe('a-b');
  expect(trimEnds('---', '-')).toBe('');
});
