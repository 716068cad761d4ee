import { getHighlighterIfLoaded } from '@pierre/diffs';
import { expect, test } from 'vitest';
import { CODE_THEMES } from './code-themes';
import { isCodeThemeLoaded, preloadCodeTheme } from './diff-options';

test('a type of files is ready for diffs once its grammar and both themes are there', async () => {
  expect(isCodeThemeLoaded('seats.ts')).toBe(false);
  await preloadCodeTheme('seats.ts');
  expect(isCodeThemeLoaded('other/hold.mts')).toBe(true);
  expect(isCodeThemeLoaded('seats.py')).toBe(false);
  expect(getHighlighterIfLoaded({ theme: CODE_THEMES, lang: 'typescript' })).toBeDefined();
});
