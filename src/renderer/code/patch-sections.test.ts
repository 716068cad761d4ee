import { expect, test } from 'vitest';
import { patchSections } from './patch-sections';

const HEADER = 'diff --git a/seats.txt b/seats.txt\nindex 1..2 100644\n--- a/seats.txt\n+++ b/seats.txt\n';
const SIGNS = { same: ' ', removed: '-', added: '+' };

/** "3-gone", "3+new" and "4 same": each line with its number; "…5" where five are left out; "⌿" after an unended one. */
const rowsOf = (patch: string) =>
  patchSections(patch)?.parts.flatMap((part) =>
    'hidden' in part
      ? [`…${part.hidden}`]
      : part.runs.flatMap(({ kind, text, number, isUnended }) => [
          ...text.split('\n').map((line, index) => `${number + index}${SIGNS[kind]}${line}`),
          ...(isUnended ? ['⌿'] : []),
        ]),
  ) ?? null;

test.each([
  {
    what: 'two hunks',
    patch: `${HEADER}@@ -3,3 +3,4 @@ export\n a\n-b\n+x\n+y\n c\n@@ -21,2 +22 @@\n k\n--- l\n`,
    rows: ['…2', '3 a', '4-b', '4+x', '5+y', '6 c', '…15', '22 k', '22--- l'],
  },
  { what: 'a new file', patch: `${HEADER}@@ -0,0 +1,2 @@\n+a\n+\n`, rows: ['1+a', '2+'] },
  { what: 'a deleted file', patch: `${HEADER}@@ -1 +0,0 @@\n-a\n`, rows: ['1-a'] },
  { what: 'lines gone without others around', patch: '@@ -4,2 +3,0 @@\n-a\n-b\n', rows: ['…3', '4-a', '5-b'] },
  {
    what: 'a last line that gets its end',
    patch: '@@ -1 +1 @@\n-a\n\\ No newline at end of file\n+a\n',
    rows: ['1-a', '⌿', '1+a'],
  },
  { what: 'an empty line without its space', patch: '@@ -1,2 +1,3 @@\n a\n\n+b\n', rows: ['1 a', '2 ', '3+b'] },
  { what: 'a carriage return within a line', patch: '@@ -1 +1 @@\n-a\rb\r\n+a\rb\n', rows: ['1-a\rb\r', '1+a\rb'] },
  {
    what: 'a link in place of a file',
    patch: `${HEADER}@@ -1 +0,0 @@\n-a\n${HEADER}@@ -0,0 +1 @@\n+b\n\\ No newline at end of file\n`,
    rows: ['1-a', '1+b', '⌿'],
  },
  { what: 'nothing', patch: '', rows: null },
  { what: 'a header alone', patch: 'diff --git a/a b/a\nold mode 100644\nnew mode 100755\n', rows: null },
  { what: 'a merge of three', patch: 'diff --cc a\n@@@ -1,1 -1,1 +1,1 @@@\n- a\n -b\n++c\n', rows: null },
  { what: 'a hunk that ends early', patch: '@@ -1,3 +1,3 @@\n a\n-b\n+c\n', rows: null },
  { what: 'a hunk with more than it says', patch: '@@ -1 +1 @@\n-a\n+b\n+c\n', rows: null },
  { what: 'other lines in a hunk', patch: '@@ -1,2 +1,2 @@\n-a\n+b\n?c\n', rows: null },
])('reads a patch with $what', ({ patch, rows }) => {
  expect(rowsOf(patch)).toEqual(rows);
});

test('long patches are cut into small sections, by lines and by their length', () => {
  const patch = `@@ -0,0 +1,60 @@\n${'+a\n'.repeat(50)}${`+${'b'.repeat(3000)}\n`.repeat(10)}`;
  const counts = patchSections(patch)?.parts.map((part) => 'runs' in part && part.runs.map((run) => run.lineCount));
  expect(counts).toEqual([[20], [20], [11], [2], [2], [2], [2], [1]]);
});
