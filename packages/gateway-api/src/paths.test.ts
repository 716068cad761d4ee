/*
 * Checks the path helpers on Unix and Windows spellings alike, as plain text and without a file
 * system. The expected values pin down the edges: roots, doubled or trailing separators, and names
 * too long to show.
 */
import { expect, test } from 'vitest';
import {
  basename,
  dirLabel,
  homeTilde,
  isAbsolutePath,
  joinPath,
  splitPathSegments,
  truncateMiddlePath,
} from './paths';
import { trimEnds } from './trim';

// The root has no name, so its label falls back to the path itself.
test.each([
  ['/a/b/', 'b', 'b/'],
  ['C:\\code\\file.txt', 'file.txt', 'file.txt/'],
  ['name', 'name', 'name/'],
  ['/', '', '/'],
])('the name of %j is %j', (path, name, label) => {
  expect(basename(path)).toBe(name);
  expect(dirLabel(path)).toBe(label);
});

// Trimming "C:\" leaves "C:", which is no longer absolute, so the root gets its separator back;
// "/a/" can lose its own.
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

// Each path is a slice of the original text, so the doubled slash stays and the trailing one drops
// out.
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

test.each([
  ['/Users/ada', '~'],
  ['/Users/ada/src/app', '~/src/app'],
  ['/home/ada', '~'],
  ['/home/ada/code', '~/code'],
  ['/home', '/home'],
  ['/srv/home/ada', '/srv/home/ada'],
])('%j from home is %j', (path, short) => {
  expect(homeTilde(path)).toBe(short);
});

// The first path has exactly 28 characters and stays whole. The last has no middle name to drop,
// so it is cut inside a name: 8 characters, the ellipsis, then 19.
test.each([
  ['~/code/skerry-booking-site-2', '~/code/skerry-booking-site-2'],
  ['~/code/clients/skerry/booking', '~/…/clients/skerry/booking'],
  ['/srv/clients/a/very/deep/folder/site', '/srv/…/very/deep/folder/site'],
  ['C:\\Users\\ada\\Documents\\booking-site', 'C:\\…\\Documents\\booking-site'],
  ['/srv/one-name-that-is-longer-than-all-room', '/srv/one…onger-than-all-room'],
])('%j on a chip is %j', (path, short) => {
  expect(truncateMiddlePath(path)).toBe(short);
  expect(short.length).toBeLessThanOrEqual(28);
});
