import { createHighlighterCore } from 'shiki/core';
import { createOnigurumaEngine } from 'shiki/engine/oniguruma';
import { bundledLanguages } from 'shiki/langs';
import type { GrammarState, ThemedToken } from 'shiki/types';
import { CODE_THEMES, loadCodeTheme } from './code-themes';
import { grammarOf } from './grammar-of';
import type { CodeLines, CodeToken } from './highlighting';

/** Longer lines get no colours. They are mostly generated, and would become too many elements to draw at once. */
const MAX_LINE_CHARS = 4000;

let highlighter: ReturnType<typeof createHighlighterCore> | undefined;

function loadHighlighter() {
  highlighter ??= createHighlighterCore({
    themes: [loadCodeTheme('light'), loadCodeTheme('dark')],
    engine: createOnigurumaEngine(import('shiki/wasm')),
  });
  return highlighter;
}

/** Finds the colours of a section, which continues after one that ended in the state `start`. */
export type Tokenize = (section: string, start?: GrammarState) => { lines: CodeLines; end?: GrammarState };

/** Loads the grammar for a file's name. Null when there is none. */
export async function loadTokenizer(filename: string): Promise<Tokenize | null> {
  const lang = grammarOf(filename);
  if (!lang) return null;
  const { loadLanguage, codeToTokens } = await loadHighlighter();
  await loadLanguage(bundledLanguages[lang]);
  return (section, start) => {
    const { tokens, grammarState } = codeToTokens(section, {
      lang,
      themes: CODE_THEMES,
      defaultColor: 'light-dark()',
      grammarState: start,
      tokenizeMaxLineLength: MAX_LINE_CHARS,
      tokenizeTimeLimit: 0, // a line left half done, as on a busy machine, would give all after it wrong colours
    });
    return { lines: tokens.map(mergeTokens), end: grammarState };
  };
}

/** Whether the lines that follow get the same colours after either state. */
export function isSameState(a: GrammarState | undefined, b: GrammarState | undefined): boolean {
  if (!a || !b) return a === b;
  return a.themes.every((theme) => {
    const [one, other] = [a.getInternalStack(theme), b.getInternalStack(theme)];
    return one && other ? one.equals(other) : one === other;
  });
}

/** Joins neighbouring tokens of one colour, so that the page has far fewer elements to draw. */
function mergeTokens(tokens: readonly ThemedToken[]): CodeToken[] {
  const merged: CodeToken[] = [];
  for (const { content, htmlStyle } of tokens) {
    const last = merged.at(-1);
    const color = content.trim() ? htmlStyle?.color : last?.color;
    if (last && last.color === color) last.text += content;
    else merged.push({ text: content, color });
  }
  return merged;
}
