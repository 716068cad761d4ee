/*
 * Checks what survives in a store's file by closing or damaging it and opening it again. Each test
 * has a folder of its own, which is removed when the test ends.
 */
import { appendFileSync, existsSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openStore } from './store';

function newFile() {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-store-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return join(folder, 'state');
}

test('a store goes on where the last one ended, without what was replaced', () => {
  const file = newFile();
  const store = openStore(file);
  for (let count = 1; count <= 1000; count++) store.write('numbers', 'count', { count });
  store.write('numbers', 'gone', {});
  store.write('numbers', 'gone');
  store.close();
  expect(openStore(file).read('numbers')).toEqual(new Map([['count', { count: 1000 }]]));
  // The 1002 changes leave one row, so opening the file again rewrites it as a single line of 35
  // bytes.
  expect(statSync(file).size).toBeLessThan(100);
});

test.each([
  ['a line that was not finished', '["numbers","b",{"cou', false],
  ['lines that no one can read', '\0\0\0\n["numbers","c",{}]\n', true],
])('%s costs nothing that was written before', (_, damage, isKept) => {
  const file = newFile();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const store = openStore(file);
  store.write('numbers', 'a', { count: 1 });
  store.close();
  appendFileSync(file, damage);
  const next = openStore(file);
  // If the unfinished line were still there, this change would be joined to it and lost with it at
  // the next start.
  next.write('numbers', 'd', { count: 2 });
  expect([...openStore(file).read('numbers').keys()]).toEqual(['a', 'd']);
  expect(existsSync(`${file}.damaged`)).toBe(isKept);
});

test('two processes cannot write to one file', () => {
  const file = newFile();
  const [first, second] = [openStore(file), openStore(file)];
  second.write('numbers', 'a', { from: 'second' });
  // Both stores remember an empty file. The second one's line makes it longer, so the first finds
  // another size than its own and refuses to write.
  expect(() => first.write('numbers', 'a', { from: 'first' })).toThrow('Another process');
  expect(openStore(file).read('numbers')).toEqual(new Map([['a', { from: 'second' }]]));
});
