import { getFiletypeFromFileName } from '@pierre/diffs';
import { createHighlighterCore } from 'shiki/core';
import { createOnigurumaEngine } from 'shiki/engine/oniguruma';
import { bundledLanguages } from 'shiki/langs';
import type { GrammarState, ThemedToken } from 'shiki/types';
import { CODE_THEMES, loadCodeTheme } from './code-themes';
import { type CodeToken, type HighlightAnswer, type HighlightRequest, sectionsOf } from './highlighting';

interface Text {
  filename: string;
  current: string;
  /** The sections highlighted so far, each with the grammar's state at its end, from which the next one continues. */
  done: { text: string; end: GrammarState | undefined }[];
  isRunning: boolean;
}

/** Longer lines are generated, and highlighted they would be too many elements to draw at once. */
const MAX_LINE_CHARS = 4000;

const texts = new Map<number, Text>();

const highlighter = createHighlighterCore({
  themes: [loadCodeTheme('light'), loadCodeTheme('dark')],
  engine: createOnigurumaEngine(import('shiki/wasm')),
});

addEventListener('message', ({ data: { id, filename, text: current } }: MessageEvent<HighlightRequest>) => {
  if (current === null) return void texts.delete(id);
  const text = texts.get(id) ?? { filename, current, done: [], isRunning: false };
  text.current = current;
  texts.set(id, text);
  if (!text.isRunning) void run(id, text);
});

async function run(id: number, text: Text) {
  text.isRunning = true;
  try {
    await highlight(id, text);
  } catch (error) {
    answer({ id, error });
  }
  text.isRunning = false;
}

/** Highlights section after section until all match the text, which may change meanwhile. */
async function highlight(id: number, text: Text) {
  const lang = await loadLanguage(text.filename);
  if (!lang) return;
  const { codeToTokens } = await highlighter;
  while (texts.get(id) === text) {
    const sections = sectionsOf(text.current);
    const index = sections.findIndex((section, index) => section !== text.done[index]?.text);
    const section = sections[index];
    if (section === undefined) return;
    const { tokens, grammarState } = codeToTokens(section, {
      lang,
      themes: CODE_THEMES,
      defaultColor: 'light-dark()',
      grammarState: text.done[index - 1]?.end,
      tokenizeMaxLineLength: MAX_LINE_CHARS,
      tokenizeTimeLimit: 0, // a line left half done, as on a busy machine, would give all after it wrong colours
    });
    text.done.splice(index, text.done.length, { text: section, end: grammarState });
    answer({ id, section: index, lines: tokens.map(mergeTokens) });
    await new Promise((resolve) => setTimeout(resolve)); // lets messages in: this text may have grown
  }
}

/** Loads the grammar for a file's name. Code in markdown has its language as the extension, as in "code.python". */
async function loadLanguage(filename: string) {
  const type = getFiletypeFromFileName(filename);
  const tag = filename.slice(filename.lastIndexOf('.') + 1).toLowerCase();
  const name = type === 'text' ? [tag, tag.replace(/-.*/, '')].find(isBundled) : type; // "shell-script" is "shell"
  if (!name || !isBundled(name)) return null;
  await (await highlighter).loadLanguage(bundledLanguages[name]);
  return name;
}

const isBundled = (name: string): name is keyof typeof bundledLanguages => Object.hasOwn(bundledLanguages, name);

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

const answer = (message: HighlightAnswer) => postMessage(message);
