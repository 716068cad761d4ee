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

/** Gaps so long that a reader may take them for the end of the text. */
const BLANK_LINES_RE = /\n(?:[^\S\n]*\n){10,}/g;
const SPACES_RE = /[^\S\n]{100,}/g;

/**
 * Returns a text as people must see it before they allow it: invisible characters as their codes, long gaps as words.
 */
export const revealHidden = (text: string) =>
  text
    .replace(HIDDEN_RE, (match, hidden?: string) =>
      hidden === '\r' ? `${codeOf(hidden)}\n` : hidden ? codeOf(hidden) : match,
    )
    .replace(BLANK_LINES_RE, (gap) => `\n‹${gap.split('\n').length - 2} blank lines›\n`)
    .replace(SPACES_RE, (gap) => ` ‹${gap.length} spaces› `);

/** Like `revealHidden`, for a name or path: line breaks and tabs show as codes, too. */
export const revealHiddenInName = (name: string) => revealHidden(name.replace(/[\t\n\r]/g, codeOf));

const codeOf = (character: string) => `‹U+${character.codePointAt(0)?.toString(16).toUpperCase().padStart(4, '0')}›`;
