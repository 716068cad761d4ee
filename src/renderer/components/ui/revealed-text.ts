import { beginningOf } from '@vorn/gateway-api/cut-short';

const JOINING_SCRIPTS =
  'Arab Syrc Mong Deva Beng Guru Gujr Orya Taml Telu Knda Mlym Sinh Tibt Mymr Khmr Thai Laoo'.split(' ');

/** Letters and marks of scripts whose spelling uses invisible characters, like joiners. */
const JOINING = `[[${JOINING_SCRIPTS.map((script) => `\\p{scx=${script}}`).join('')}]&&[\\p{L}\\p{M}]]`;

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
const HIDDEN = String.raw`\r(?!\n)|[[\p{Cc}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}\u2800\uFFF9-\uFFFB]--[\t\n\r]]|(?<=\p{M}{6})\p{M}`;

const HIDDEN_RE = new RegExp(`${ORDINARY.join('|')}|(${HIDDEN})`, 'gv');

/** Greek and Cyrillic letters that look like Latin ones. */
const LOOKALIKE = String.raw`[\u0391\u0392\u0395-\u0397\u0399\u039A\u039C\u039D\u039F\u03A1\u03A4\u03A5\u03A7\u03B1\u03B3\u03B9\u03BA\u03BD\u03BF\u03C1\u03C5\u0405\u0406\u0408\u0410\u0412\u0415\u041A\u041C-\u041E\u0420-\u0423\u0425\u042C\u0430\u0435\u043E\u0440\u0441\u0443\u0445\u0455\u0456\u0458\u04AE\u04AF\u04BA\u04BB\u04C0\u04CF\u0501\u050C\u051A-\u051D]`;
const LOOKALIKES_RE = new RegExp(`${LOOKALIKE}+`, 'g');
const LATIN_WORD_RE = /\p{sc=Latin}\p{L}*\p{sc=Latin}/u;
const PASSES_FOR_LATIN_RE = new RegExp(`^(?:\\p{sc=Latin}|${LOOKALIKE})+$`, 'u');

/** Matches a name that begins with a sign, like that of a density, and an abbreviation with a Russian ending. */
const ORDINARY_MIX_RE = /^(?:[\u03B1\u03B3\u03BA\u03C1]\p{sc=Latin}+|[A-Z]{2,}\p{sc=Cyrillic}{1,3})$/u;

/** Shows the codes of letters that pass for Latin ones. */
const revealLookalikes = (text: string) =>
  text.search(LOOKALIKES_RE) < 0
    ? text
    : text.replace(/\p{L}+/gu, (word) =>
        LATIN_WORD_RE.test(word) && PASSES_FOR_LATIN_RE.test(word) && !ORDINARY_MIX_RE.test(word)
          ? word.replace(LOOKALIKES_RE, (letters) => Array.from(letters, codeOf).join(''))
          : word,
      );

/** Matches the part of an address that says where it leads: up to its first real slash. */
const PLACE_RE = /(?<=:\/\/|[^\s/@]@)[^\s/?#]+/g;
/** Matches programs that take addresses without "://" or "@", and what they are told. */
const CONNECTION_RE =
  /\b(?:curl|wget|irm|iwr|ssh|scp|sftp|rsync|git (?:clone|fetch|pull|push|remote))\s(?:\\\n|[^\n;|&]|&(?=[^\s&]))+/g;
const BARE_PLACE_RE = /(?<!\S|-o )[^\s/?#]*\.[^\s/?#]*/g;
const HOST_RE = /[^\s:@'"`\\$(){}<>|;&,=[\]]+/g;
const isAscii = (text: string) => /^[\0-\x7F]*$/.test(text);

/**
 * Writes hosts as programs read them (punycode). Letters and slashes of other scripts can imitate a well-known address.
 */
const revealHosts = (text: string) =>
  isAscii(text)
    ? text
    : text
        .replace(PLACE_RE, withPlainHosts)
        .replace(CONNECTION_RE, (command) => command.replace(BARE_PLACE_RE, withPlainHosts));

const withPlainHosts = (place: string) =>
  place.replace(HOST_RE, (host) =>
    isAscii(host) ? host : (URL.parse(`http://${host}`)?.hostname ?? host.replace(/[^\0-\x7F]/gu, codeOf)),
  );

/** Gaps so long that a reader may take them for the end of the text. */
const BLANK_LINES_RE = /\n(?:[^\S\n]*\n){10,}/g;
const SPACES_RE = /[^\S\n]{100,}/g;

/**
 * Returns a text as people must see it before they allow it: invisible characters and disguised letters as their codes,
 * long gaps as words.
 */
export const revealHidden = (text: string) =>
  revealLookalikes(revealHosts(text))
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
