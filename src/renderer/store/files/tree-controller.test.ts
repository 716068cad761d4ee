/*
 * Checks the rows of a folder tree through a real store on a test disk. `openTree` connects the
 * three, `shown` prints the rows as indented lines, and `asked` tells which calls reached the
 * disk. The disk doesn't report changes, so after editing `files` a test invalidates the folder or
 * subscribes anew, and then lets the reads settle before it compares.
 */
import { expect, test } from 'vitest';
import { FileStore } from './file-store';
import type { ResourceProvider } from './providers/provider';
import { fileRef } from './resource-ref';
import { createTestDisk } from './test-disk';
import { compareEntriesHiddenLast, TreeController, type TreeRow } from './tree-controller';

function openTree(paths: string[], root = '/r') {
  const disk = createTestDisk(Object.fromEntries(paths.map((path) => [path, ''])));
  const store = new FileStore(() => disk.provider as ResourceProvider);
  const tree = new TreeController(store, fileRef('d', root), compareEntriesHiddenLast);
  const shown = () => tree.rows().map(lineOf);
  return { ...disk, store, tree, shown, at: (path: string) => fileRef('d', path) };
}

/**
 * An open folder ends in "v" and a closed one in ">". Rows that aren't entries stand in
 * parentheses, an issue with its reason.
 */
function lineOf(row: TreeRow) {
  const indent = '  '.repeat(row.depth);
  if (row.type === 'entry')
    return `${indent}${row.name}${row.kind === 'directory' ? (row.expanded ? ' v' : ' >') : ''}`;
  return `${indent}(${row.type === 'issue' ? row.reason : row.type})`;
}

/**
 * A timer runs only after all pending promise callbacks, so a chain of reads, such as a folder and
 * then the one in it, is finished by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

test('reads only folders that are open and visible, and only while somebody looks', async () => {
  const { tree, shown, asked, files } = openTree(['/r/a/b/x', '/r/y']);
  // "a/b" is opened before anything is listed and while "a" is closed. The tree must remember
  // this, so that opening "a" later reads both folders.
  tree.toggle('a/b');
  expect(shown()).toEqual(['(loading)']);
  expect(asked()).toEqual([]);
  const stop = tree.subscribe(() => {});
  await settle();
  expect(asked()).toEqual(['list /r']);
  expect(shown()).toEqual(['a >', 'y']);
  tree.toggle('a');
  expect(shown()).toEqual(['a v', '  (loading)', 'y']);
  await settle();
  expect(asked()).toEqual(['list /r/a', 'list /r/a/b']);
  expect(shown()).toEqual(['a v', '  b v', '    x', 'y']);

  // Stopping twice must count once. The subscription further down would otherwise not start the
  // reads again.
  stop();
  stop();
  files['/r/a/b/new'] = '';
  await settle();
  expect(asked()).toEqual([]);
  tree.subscribe(() => {});
  expect(shown()).toEqual(['a v', '  b v', '    x', 'y']); // until it is read again
  await settle();
  expect(shown()).toEqual(['a v', '  b v', '    new', '    x', 'y']);
});

test('says what is in the way, and keeps the rows that it has when a device is away', async () => {
  const { tree, shown, store, at, setOffline } = openTree(['/r/1/x', '/r/2', '/r/3', '/r/4']);
  tree.subscribe(() => {});
  await settle();
  expect(shown()).toEqual(['1 >', '2', '(more)']);
  // The empty path means the root. The disk lists two entries at a time, so "3" and "4" need this
  // second page.
  tree.loadMore('');
  expect(tree.rows().at(-1)).toMatchObject({ type: 'more', loading: true });
  await settle();
  expect(shown()).toEqual(['1 >', '2', '3', '4']);

  // "1" has never been listed, so it can only show the failure. The root has rows already and
  // keeps them, although reading it again fails too.
  setOffline(true);
  tree.toggle('1');
  store.invalidate(at('/r'));
  await settle();
  expect(shown()).toEqual(['1 v', '  (offline)', '2', '3', '4']);
  setOffline(false);
  tree.retry('1');
  await settle();
  expect(shown()).toEqual(['1 v', '  x', '2', '3', '4']);

  const file = openTree(['/r'], '/r');
  file.tree.subscribe(() => {});
  await settle();
  expect(file.shown()).toEqual(['(not-a-directory)']);
});

test('a folder that gets another name stays open, with those in it', async () => {
  const { tree, shown, store, files, at } = openTree(['/r/a/b/x', '/r/y']);
  tree.subscribe(() => {});
  for (const path of ['a', 'a/b']) tree.toggle(path);
  await settle();
  delete files['/r/a/b/x'];
  files['/r/c/b/x'] = '';
  // The open state is kept by path, so both "a" and "a/b" have to be carried over, to "c" and
  // "c/b". Otherwise the new rows would appear closed.
  tree.followMove({ from: at('/r/a'), to: '/r/c' });
  store.invalidate(at('/r/a'), { subtree: true });
  await settle();
  expect(shown()).toEqual(['c v', '  b v', '    x', 'y']);
});

test('only rows that change are new, and the list only when one does', async () => {
  const { tree, store, files, at } = openTree(['/r/a/x', '/r/b']);
  tree.subscribe(() => {});
  await settle();
  const before = tree.rows();
  store.invalidate(at('/r'));
  // `toBe` compares identity: neither the invalidation nor a new read with equal entries may
  // replace the list.
  expect(tree.rows()).toBe(before);
  await settle();
  expect(tree.rows()).toBe(before);
  tree.toggle('a');
  await settle();
  // Opening "a" replaces its own row and adds one for "x". Only the row of "b" is still the same
  // object.
  expect(tree.rows().filter((row) => before.includes(row))).toEqual([before[1]]);
  tree.toggle('a');
  delete files['/r/b'];
  files['/r/c'] = '';
  const [folder] = tree.rows();
  store.invalidate(at('/r'));
  await settle();
  expect(tree.rows()[0]).toBe(folder);
  expect(tree.rows()).toMatchObject([{ name: 'a' }, { name: 'c' }]);
});

test('folders come first, hidden names last, and capitals count for nothing', () => {
  const names = ['.env', 'src/', 'README', 'a/', '.github/', 'readme', 'Éclair', 'east'];
  const entries = names.map((name) => ({
    name: name.replace('/', ''),
    kind: name.endsWith('/') ? ('directory' as const) : ('file' as const),
  }));
  // Hidden names follow all others, and folders lead within each group. "É" sorts as "e", so
  // "east" precedes "Éclair". "README" and "readme" compare as equal and keep their given order,
  // because the sort is stable.
  const sorted = entries.sort(compareEntriesHiddenLast).map(({ name }) => name);
  expect(sorted).toEqual(['a', 'src', 'east', 'Éclair', 'README', 'readme', '.github', '.env']);
});
