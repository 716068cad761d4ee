import {
  type BaseDiffOptions,
  getFiletypeFromFileName,
  getHighlighterOptions,
  type HighlighterTypes,
  preloadHighlighter,
  registerCustomTheme,
} from '@pierre/diffs';
import type { CSSProperties } from 'react';
import { CODE_THEMES, loadCodeTheme } from './code-themes';

// This file imports the diff renderer, which is large: components that use it are loaded with `lazy`.

export const HIGHLIGHTER_ENGINE: HighlighterTypes = 'shiki-wasm';

registerCustomTheme(CODE_THEMES.light, () => loadCodeTheme('light'));
registerCustomTheme(CODE_THEMES.dark, () => loadCodeTheme('dark'));

const loadedCodeThemeFiletypes = new Set<string>();

/** Loads the themes and the grammar with which a diff or an editor highlights this file. */
export async function preloadCodeTheme(filename: string): Promise<void> {
  const filetype = getFiletypeFromFileName(filename);
  const options = { theme: CODE_THEMES, preferredHighlighter: HIGHLIGHTER_ENGINE };
  await preloadHighlighter(getHighlighterOptions(filetype, options));
  loadedCodeThemeFiletypes.add(filetype);
}

export function isCodeThemeLoaded(filename: string): boolean {
  return loadedCodeThemeFiletypes.has(getFiletypeFromFileName(filename));
}

/** Tints changed lines more strongly in the light scheme than the renderer does by itself. */
const CHANGED_LINES_CSS = '[data-line], [data-no-newline] { --mix-light: 80%; }';

/** What all diffs have in common. */
export function diffRenderOptions(isDark: boolean) {
  return {
    theme: CODE_THEMES,
    themeType: isDark ? 'dark' : 'light',
    diffStyle: 'unified',
    diffIndicators: 'bars',
    disableFileHeader: true,
    disableLineNumbers: false,
    disableBackground: false,
    overflow: 'wrap',
    hunkSeparators: 'simple',
    lineDiffType: 'none',
    preferredHighlighter: HIGHLIGHTER_ENGINE,
    unsafeCSS: CHANGED_LINES_CSS,
  } satisfies BaseDiffOptions;
}

const PLAIN_CODE = 'color-mix(in srgb, var(--color-primary) 70%, transparent)';

/** For diffs inside of a frame. */
export const DIFF_STYLE = {
  '--diffs-font-family': 'var(--font-mono)',
  '--diffs-header-font-family': 'var(--font-ui)',
  '--diffs-font-features': '"liga" 0, "calt" 0',
  '--diffs-font-size': '12px',
  '--diffs-line-height': '18px',
  '--diffs-token-light': PLAIN_CODE,
  '--diffs-token-dark': PLAIN_CODE,
  // The renderer lays these over the surface by itself.
  '--diffs-addition-color-override': 'var(--color-success)',
  '--diffs-deletion-color-override': 'var(--color-error)',
  '--diffs-fg-number-addition-override': 'var(--color-success-ink)',
  '--diffs-fg-number-deletion-override': 'var(--color-error-ink)',
} as CSSProperties;

/** For diffs that run from edge to edge. */
export const DIFF_FLUSH_STYLE = {
  ...DIFF_STYLE,
  '--diffs-gap-block': '0px',
  '--diffs-scrollbar-gutter-override': '0px',
  '--diffs-bg-separator-override': 'color-mix(in srgb, var(--color-primary) 6%, transparent)',
} as CSSProperties;

/**
 * For separators that expand the lines they hide: slim, and clickable everywhere. Set it as `unsafeCSS`, in place of
 * the one in `diffRenderOptions`.
 */
export const DIFF_SEPARATOR_CSS = [
  CHANGED_LINES_CSS,
  '[data-separator=line-info] { height: 24px; margin-block: 4px; cursor: pointer; }',
  '[data-expand-button] [data-icon] { width: 12px; height: 12px; }',
  '[data-unmodified-lines]::before { content: ""; position: absolute; inset: 0; }',
  '[data-expand-button] { position: relative; z-index: 1; }',
  '[data-separator=line-info]:hover :is([data-separator-content], [data-expand-button]) { background-color: color-mix(in srgb, var(--color-primary) 12%, transparent); }',
  '[data-separator=line-info] [data-separator-content]:hover { text-decoration: none; }',
  '[data-expand-button]:hover { color: var(--diffs-fg-number); }',
].join('\n');
