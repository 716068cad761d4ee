/*
 * Checks the capitalised parts; blanks around an id only yield empty ones.
 */
import { expect, test } from 'vitest';
import { iconComponentName } from './icon-component-name';

test('ids become the names of icons', () => {
  expect(['folder-open', 'trash-2', ' link '].map(iconComponentName)).toEqual(['FolderOpen', 'Trash2', 'Link']);
});
