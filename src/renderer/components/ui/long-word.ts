export const LONG_WORD_CHARS = 300;

/** Only looked for where a word begins: elsewhere, each letter of the words before it would be tried. */
const LONG_WORD_RE = new RegExp(`(?<!\\S)\\S{${LONG_WORD_CHARS}}`);

/** In a text with such a word the letters stand apart (`letters-apart` in app.css), else the window may freeze. */
export const hasLongWord = (text: string) => LONG_WORD_RE.test(text);
