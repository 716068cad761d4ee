import { expect, test } from 'vitest';
import { detectEditors, editorLink } from './external-editors';

test('lists the editors that are installed', async () => {
  expect(await detectEditors({ opensLinks: async (scheme) => scheme === 'cursor' })).toEqual([
    { id: 'cursor', name: 'Cursor' },
  ]);
});

test.each([
  ['vscode', '/home/a/my file.txt', 'vscode://file/home/a/my%20file.txt'],
  ['cursor', '/50%/#1?\n\\ä', 'cursor://file/50%25/%231%3F%0A%5C%C3%A4'],
  ['vscode', '/half \ud83d', 'vscode://file/half%20%EF%BF%BD'],
  ['vscode', 'notes.txt', null],
  ['emacs', '/notes.txt', null],
])('%s opens %j by %s', (editor, path, link) => {
  expect(editorLink(editor, path, 'linux')).toBe(link);
});
