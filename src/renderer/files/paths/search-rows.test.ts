import { expect, test } from 'vitest';
import { buildSearchResultRows } from './search-rows';
import { confineToHome } from './typed-path';

test.each([
  [
    ['b.txt', 'src/app/views/a.md', 'src/z.txt'],
    ['b.txt', 'src/', ' z.txt', ' app/views/', '  a.md'],
  ],
  [
    ['env', '.env', 'a', 'B'],
    ['B', 'a', 'env', '.env'],
  ],
  [
    ['maps/old/map.ts', 'maps'],
    ['maps', ' old/', '  map.ts'],
  ],
  [
    ['far/a/b/x', 'near/x', 'x'],
    ['x', 'near/', ' x', 'far/a/b/', ' x'],
  ],
])('matches %j stand by how near they are', (paths, rows) => {
  const built = buildSearchResultRows(paths.map((path) => ({ path, kind: 'file' })));
  const shown = built.map((row) => ' '.repeat(row.depth) + (row.type === 'hit' ? row.name : `${row.label}/`));
  expect(shown).toEqual(rows);
  const indexes = built.flatMap((row) => (row.type === 'hit' ? [row.index] : []));
  expect(indexes).toEqual(paths.map((_, index) => index));
});

test.each([
  ['/home/u/src', '~/src'],
  ['/home/u', '~'],
  ['/home/user2', null],
  ['~/docs', '~/docs'],
  ['~/a/../../b', null],
  ['/etc', null],
])('from home, %s is %s', (path, confined) => {
  expect(confineToHome(path, '/home/u')).toBe(confined);
});
