import { diffArrays } from 'diff';
import { expect, test } from 'vitest';
import { changesOf, type LineChange, linesOf } from './changed-lines';

test.each([
  ['', []],
  ['a', ['a']],
  ['a\n', ['a']],
  ['a\rb\r\n\n', ['a', 'b\r', '']],
])('%j has the lines %j', (text, lines) => expect(linesOf(text)).toEqual(lines));

/** "a+b-c" for the lines a, a new one and one that is gone. */
function spell(before: readonly string[], after: readonly string[], changes: readonly LineChange[]) {
  let [old, now] = [0, 0];
  let text = '';
  for (const { same, removed, added } of changes) {
    expect(before.slice(old, old + same)).toEqual(after.slice(now, now + same));
    text += before.slice(old, old + same).join('');
    old += same;
    now += same;
    text += before
      .slice(old, old + removed)
      .map((line) => `-${line}`)
      .join('');
    text += after
      .slice(now, now + added)
      .map((line) => `+${line}`)
      .join('');
    old += removed;
    now += added;
  }
  expect([old, now]).toEqual([before.length, after.length]);
  return text;
}

test.each([
  ['', '', ''],
  ['', 'ab', '+a+b'],
  ['ab', '', '-a-b'],
  ['abcd', 'axd', 'a-b-c+xd'],
  ['a}b}c', 'a}x}c', 'a}-b+x}c'],
  ['}}}}', '}}x}}', '}}+x}}'],
  ['abcde', 'eabcd', '+eabcd-e'],
])('%s becomes %s: %s', (before, after, expected) =>
  expect(spell([...before], [...after], changesOf([...before], [...after]))).toBe(expected),
);

test('finds few changes in any text, and thousands of them in no time', () => {
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  const edited = (lines: readonly string[], share: number) =>
    lines.flatMap((line) => (random(share) > 0 ? [line] : random(2) ? [] : [line, `new ${random(50)}`]));
  for (let round = 0; round < 200; round++) {
    const before = Array.from({ length: random(60) }, () => `line ${random(40)}`);
    const after = edited(before, 8);
    const changes = changesOf(before, after);
    spell(before, after, changes);
    const edits = changes.reduce((sum, { added, removed }) => sum + added + removed, 0);
    const fewest = diffArrays(before, after).reduce(
      (sum, part) => sum + (part.added || part.removed ? part.count : 0),
      0,
    );
    expect(edits).toBeLessThanOrEqual(fewest * 2 + 4);
  }

  const long = Array.from({ length: 5000 }, (_, index) => (random(3) ? `line ${index}` : '}'));
  const after = edited(long, 3);
  const start = performance.now();
  const changes = changesOf(long, after);
  const time = performance.now() - start;
  spell(long, after, changes);
  expect(changes.length).toBeGreaterThan(1000);
  expect(time).toBeLessThan(500);
});
