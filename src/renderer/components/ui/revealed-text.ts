import { beginningOf } from '@vorn/gateway-api/cut-short';

/** Letters and marks of scripts whose spelling uses invisible characters, like joiners. */
const JOINING = `[[${'Arab Syrc Mong Deva Beng Guru Gujr Orya Taml Telu Knda Mlym Sinh Tibt Mymr Khmr Thai Laoo'.replace(/\w+/g, '\\p{scx=$&}')}]&&[\\p{L}\\p{M}]]`;

/** Characters of the next list where they belong to ordinary writing, as within an emoji. */
const ORDINARY = [
  String.raw`(?<=\p{Extended_Pictographic})[\uFE0E\uFE0F]`,
  String.raw`(?<=[\p{Extended_Pictographic}\p{Emoji_Modifier}\uFE0F])\u200D(?=\p{Extended_Pictographic})`,
  String.raw`(?<=[0-9#*])\uFE0F(?=\u20E3)`,
  String.raw`\p{RGI_Emoji_Tag_Sequence}`,
  String.raw`(?<=\p{Ideographic})[\uFE00-\uFE02\u{E0100}-\u{E01EF}]`,
  String.raw`(?<=${JOINING})[\u180B-\u180F\u200B-\u200D]`,
  String.raw`(?<=\p{Script=Armenian}\)?)\u2024(?!\w)`, // their full stop
];

/**
 * Characters that show nothing, look just like ";", "`", "." or "K", turn the reading direction, end a line in some
 * programs only, or cover the lines above. Points of other scripts, like Hebrew, vanish in English names. Those of India's
 * scripts don't, and follow digits in words like "10th".
 */
const HIDDEN = String.raw`\r(?!\n)|[[\p{Cc}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}\u037E\u1FEF\u200A\u2024\u212A\u2800\uFB37\uFB3D\uFB3F\uFB42\uFB45\uFFF9-\uFFFB]--[\t\n\r]]|(?<=[!-~\p{Script=Latin}])[\p{M}--[\p{Script=Inherited}\u0900-\u0DFF]]|(?<=\p{M}{6})\p{M}`;

const HIDDEN_RE = new RegExp(`${ORDINARY.join('|')}|(${HIDDEN})`, 'gv');

/** Matches what an address has before its host, which may pass for the host itself. */
const USER_RE = /(?<=:\/\/)[^\0- /?#]*@/g;
/** Matches hosts, and words of alphabets that have small letters: two in "ПланFinal", none in "μs". */
const WORD_RE = /(?<=:\/\/|@)[\p{IDC}.-]*\.\w+|\p{Cased}\p{Lowercase}{2,}(?:\.com\b)?/gu;
/** Matches letters, but none of languages that are written in Latin ones. */
const FOREIGN_RE = /[^\0-\u01BF\u01C4-\u024F\u1E00-\u1EFF]/giu;
/** Matches signs that may pass for "/", "-" or "=" after English letters, unlike "→" and "～". */
const SIGN_RE = /[[\p{Sm}╱ノ꞊]--[\0-\xFF←-⇿≈-≥～]](?=[\p{Cased}\d.])(?<=[a-z]\S{0,2}.)/giv;
/** Matches signs that may pass for the first one of a path or pattern, as in "/a", "*.db" and "~/a.sh". */
const FIRST_SIGN_RE = /(?<![^\s"'=])(?:[∗∕⁄╱](?=[\p{Cased}\d.])|[˜῀⁓∼∽〜～](?=\/))/gu;
/** "-" and what looks like it. The longer dashes stay as they are: in Spanish, they stand right before a word. */
const DASH = String.raw`[[\p{Dash}˗⁃╴╶ｰ]--[—―]]`;
const ODD_SPACE = String.raw`[\p{Zs}--[\x20]]`;
/**
 * Matches options like "--dry-run", also with other dashes, and an odd space beside them. With any of these, a program
 * ignores the option or takes it for a file. French has such spaces within its quotes and before its colons, Japanese a
 * wide one between words, and waves around subtitles.
 */
const OPTION_RE = new RegExp(
  String.raw`(?:${ODD_SPACE}(?<!«.|\p{Lo}ー?\u3000))?(?<![^\s"'=])(?!〜[a-z])${DASH}+[a-z](?:[\w${DASH}]|～\w)*(?:${ODD_SPACE}(?![»:!?]))?`,
  'giv',
);
/** Matches what passes for "i" or its dot in the name of an option, as in "--ignore-scrıpts". Npm ignores that option. */
const ODD_I_RE = /(?:ı|\u0307)(?<=(?<![^\s"'=])--[a-z-]*.)/g;

/**
 * Shows what may pass for English: letters of other alphabets in a word with English ones, and signs like slashes. A
 * word's first letter doesn't make it English, since it may be the "n" of "\nпривет".
 */
const revealForeign = (text: string) =>
  text
    .replace(USER_RE, revealAll)
    .replace(WORD_RE, (word) => (/.[a-z]/i.test(word) ? word.replace(FOREIGN_RE, codeOf) : word))
    .replace(SIGN_RE, codeOf)
    .replace(FIRST_SIGN_RE, codeOf)
    .replace(OPTION_RE, revealAll)
    .replace(ODD_I_RE, codeOf);

/** Leaves codes as they are, since some texts come here twice. */
const revealAll = (text: string) => text.replace(/[^\0-\x7F‹›]/gu, codeOf);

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

/** All blocks of characters that are read from right to left, with their own digits, commas and question marks. */
const RIGHT_TO_LEFT = String.raw`\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}`;

/** The colon of a time in Arabic or Persian digits. */
const COLON = String.raw`(?<=\p{N}):(?=[\u0660-\u0669\u06F0-\u06F9])`;

/** Matches phrases that are read from right to left, with the spaces and commas between their words. */
const PHRASE_RE = new RegExp(
  `[${RIGHT_TO_LEFT}](?:(?:[${RIGHT_TO_LEFT}\\p{M}\\p{N} ]|[,.!?–—-](?= )|${COLON})*[${RIGHT_TO_LEFT}\\p{M}])?`,
  'gu',
);

/**
 * Isolates phrases that are read from right to left. Two of them in a line of code would otherwise change places.
 */
export const keepPlaces = (code: string) => code.replace(PHRASE_RE, '\u2068$&\u2069');

/** Does so with each word of a command, and each side of a colon, whose order says what is copied where. */
export const keepWordsInPlace = (command: string) => command.replace(/[^\s:]+/g, keepPlaces);

const RIGHT_TO_LEFT_RE = new RegExp(`[${RIGHT_TO_LEFT}]`, 'u');

/** Isolates a date that is read from right to left. Among English words, its day, year and time would change places. */
export const keepDate = (date: string) => (RIGHT_TO_LEFT_RE.test(date) ? `\u2068${date}\u2069` : date);

/** Returns a text that is copied as it was before its words were kept in their places. */
export const withoutPlaces = (text: string) => text.replace(/[\u2068\u2069]/g, '');

const codeOf = (character: string) => `‹U+${character.codePointAt(0)?.toString(16).toUpperCase().padStart(4, '0')}›`;
