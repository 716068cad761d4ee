/*
 * Takes `EditedText` through typing, undo and reads of a changed file, and compares what it would
 * write, line endings included.
 */
import { expect, test } from 'vitest';
import { EditedText } from './edited-text';
import { textResult } from './test-file';

const ENTRIES = Array.from({ length: 40 }, () => '- host: db\r\n  port: 1\r\n');

test('entries that are all alike: what others change in one of them stays there, and undo leaves it', () => {
  const edited = new EditedText(ENTRIES.join(''));
  const added = '- host: db\n  port: 1\n';
  const after = { start: added.length, end: added.length };
  // The selection places the new entry first. By comparison alone it would land behind the 40
  // equal ones, and the changed entry would be written at index 19 instead of 20.
  edited.edit(added + edited.text, { before: { start: 0, end: 0 }, after });
  const changed = ENTRIES.with(19, '- host: db\r\n  port: 2\r\n');
  edited.take(textResult(changed.join(''), 't2'));
  expect(edited.send().content).toBe([ENTRIES[0], ...changed].join(''));
  edited.stepInHistory('undo');
  expect(edited.send().content).toBe(changed.join(''));
});

test('what was taken back is no change, and gives way to what others write there', () => {
  const edited = new EditedText('one two');
  edited.edit(' two');
  // The edit and its undo cancel out, so the merge must not count "one" as the user's text.
  edited.stepInHistory('undo');
  edited.take(textResult('1 two', 't2'));
  expect(edited).toMatchObject({ text: '1 two', isDirty: false, isConflicted: false });
});

test('the mark that begins a file stays in front of what is typed there', () => {
  const edited = new EditedText('\ufeffa\r\nb');
  expect(edited.text).toBe('a\nb');
  edited.edit('ca\nb');
  expect(edited.send().content).toBe('\ufeffca\r\nb');
});
