/** What adds to the letter before it: accents, invisible characters and the colours of hands. */
const ADDITION = String.raw`[\p{M}\p{Default_Ignorable_Code_Point}\p{Emoji_Modifier}\x7F]`;
const PILE_RE = new RegExp(`(${ADDITION}{6})${ADDITION}+`, 'gu');
const JOINED_LETTERS_RE = /\p{scx=Arab}{300}(?=\p{scx=Arab})/gu;

/**
 * Returns a text that can be laid out at once. For thousands of accents on one letter, or joined letters in one word, the
 * browser and the terminal take many seconds. So six accents stay, more than any language needs, and endless words are cut.
 */
export const quickToDraw = (text: string) => text.replace(PILE_RE, '$1').replace(JOINED_LETTERS_RE, '$&\u200C');
