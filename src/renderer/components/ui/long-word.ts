export const LONG_WORD_CHARS = 300;

/** Matches only where a word begins. Otherwise, each letter of the words before it would be tried. */
const LONG_WORD_RE = new RegExp(`(?<!\\S)\\S{${LONG_WORD_CHARS}}`);

/** Whether a text has a word so long that the window may freeze. Give it the class `letters-apart` then. */
export const hasLongWord = (text: string) => LONG_WORD_RE.test(text);
