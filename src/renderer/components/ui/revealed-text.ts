import { beginningOf } from '@vorn/gateway-api/cut-short';

const lettersOf = (scripts: string) => `[[${scripts.replace(/\w+/g, '\\p{scx=$&}')}]&&[\\p{L}\\p{M}]]`;

/** Letters and marks of scripts whose spelling uses invisible characters, like joiners. */
const JOINING = lettersOf('Arab Syrc Mong Deva Beng Guru Gujr Orya Taml Telu Knda Mlym Sinh Tibt Mymr Khmr Thai Laoo');

/** Invisible characters where they belong to ordinary writing, as within an emoji. */
const ORDINARY = [
  String.raw`(?<=\p{Extended_Pictographic})[\uFE0E\uFE0F]`,
  String.raw`(?<=[\p{Extended_Pictographic}\p{Emoji_Modifier}\uFE0F])\u200D(?=\p{Extended_Pictographic})`,
  String.raw`(?<=[0-9#*])\uFE0F(?=\u20E3)`,
  String.raw`\p{RGI_Emoji_Tag_Sequence}`,
  String.raw`(?<=\p{Ideographic})[\uFE00-\uFE02\u{E0100}-\u{E01EF}]`,
  String.raw`(?<=${JOINING})[\u180B-\u180F\u200B-\u200D]`,
];

/**
 * Characters that show nothing, turn the reading direction, end a line in some programs only, or cover the lines above.
 */
const HIDDEN = String.raw`\r(?!\n)|[[\p{Cc}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}\u2800\uFFF9-\uFFFB]--[\t\n\r]]|(?<=\p{M}{6})\p{M}|(?<=[ij])\u0307`;

const HIDDEN_RE = new RegExp(`${ORDINARY.join('|')}|(${HIDDEN})`, 'gv');

/** Letters and digits, without those of scripts that stand right beside English words. */
const LETTER = String.raw`[[\p{L}\p{M}\p{Nd}]--[0-9]--${JOINING}--${lettersOf('Hani Hira Kana Hang Hebr')}]`;

/** Matches hosts after "://" or "@", and words: two in "ПланFinal", "HTTPЗапрос" and "JSONом". */
const WORD_RE = new RegExp(
  String.raw`(?<=:\/\/|@)[\w.\-\p{L}\p{M}\p{N}]*\w|[A-Z]{2,}(?=[^A-Z]\p{Ll})|\p{Lu}?[${LETTER}--\p{Lu}]+|\p{Lu}+`,
  'gv',
);
/** Matches words with English letters, but neither "kΩ" nor the "nпривет" of "\nпривет". */
const ENGLISH_RE = /^(?=.{3})(?:.*[A-Z]|.+[a-z])/su;
/** Matches the letters of all languages that are written in Latin ones, but none that only phoneticians use. */
const LATIN_RE = /[\xAA-\u024F\u02BB\u02BC\u1E00-\u1EFF\p{M}]/iv;

/** Signs that people type between letters, like "’", "→", "℃" and "、". */
const TYPED = String.raw`[\p{ASCII}\xA0-\xFF‐-⁃\u2100-\u21FF\u25A0-\u27BF\u3000-\u30FF\u3200-\u33FF\uFF01-\uFF0E\uFF10-\uFF65\p{Sc}\p{Emoji}]`;

/** Matches all other signs between letters. "ノ" and "丿" pass for slashes where they stand alone. */
const SIGN_RE = new RegExp(
  String.raw`(?<=(?<!\\)\w[.\-\\'"]{0,2})(?:[[\p{S}\p{P}]--${TYPED}]+(?=[.\-]?[\w\p{L}])|[ノ丿](?=\w))`,
  'gv',
);

/**
 * Shows the codes of letters that aren't Latin in words with English letters, and of unusual signs between letters. They
 * may pass for others, as in the address of a well-known site.
 */
const revealForeign = (text: string) =>
  /^[\0-\x7F]*$/.test(text)
    ? text
    : text
        .replace(WORD_RE, (word) =>
          ENGLISH_RE.test(word)
            ? word.replace(/[^\0-\x7F]/gu, (letter) => (LATIN_RE.test(letter) ? letter : codeOf(letter)))
            : word,
        )
        .replace(SIGN_RE, (signs) => Array.from(signs, codeOf).join(''));

/** Gaps so long that a reader may take them for the end of the text. */
const BLANK_LINES_RE = /\n(?:[^\S\n]*\n){10,}/g;
const SPACES_RE = /[^\S\n]{100,}/g;

/**
 * Returns a text as people must see it before they allow it: invisible characters and disguised letters as their codes,
 * long gaps as words.
 */
export const revealHidden = (text: string) =>
  revealForeign(text)
    .replace(HIDDEN_RE, (match, hidden?: string) =>
      hidden === '\r' ? `${codeOf(hidden)}\n` : hidden ? codeOf(hidden) : match,
    )
    .replace(BLANK_LINES_RE, (gap) => `\n‹${gap.split('\n').length - 2} blank lines›\n`)
    .replace(SPACES_RE, (gap) => ` ‹${gap.length} spaces› `);

/** How much of a text is searched for what fills a line. */
const SEARCHED_CHARS = 20_000;

/**
 * Returns the beginning of a text for a single line. Gaps become single spaces, so that they push nothing out of it, and
 * dots say that there is more.
 */
export function inOneLine(text: string, maxChars: number): string {
  const line = text.slice(0, SEARCHED_CHARS).replace(/\s+/g, ' ');
  const isWhole = line.length <= maxChars && text.length <= SEARCHED_CHARS;
  return revealHidden(beginningOf(line, maxChars)) + (isWhole ? '' : '…');
}

/** Like `revealHidden`, for a name or path: line breaks and tabs show as codes, too. */
export const revealHiddenInName = (name: string) => revealHidden(name.replace(/[\t\n\r]/g, codeOf));

const RIGHT_TO_LEFT = String.raw`\p{sc=Hebr}\p{sc=Arab}\p{sc=Syrc}\p{sc=Thaa}\p{sc=Nkoo}`;

/** Matches phrases that are read from right to left, with the spaces and commas between their words. */
const PHRASE_RE = new RegExp(
  `[${RIGHT_TO_LEFT}](?:(?:[${RIGHT_TO_LEFT}\\p{M}\\p{N} ]|[,.!?–—-](?= ))*[${RIGHT_TO_LEFT}\\p{M}])?`,
  'gu',
);

/**
 * Isolates phrases that are read from right to left. Two of them in a line of code would otherwise change places.
 */
export const keepPlaces = (code: string) => code.replace(PHRASE_RE, '\u2068$&\u2069');

const codeOf = (character: string) => `‹U+${character.codePointAt(0)?.toString(16).toUpperCase().padStart(4, '0')}›`;
