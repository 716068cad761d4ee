import { normalizeLineEndings } from '@vorn/client-core/text/line-endings';
import { decodeEntities, HTML_ELEMENTS, tagsOf } from '../references/html';

// Descriptions and comments are markdown with HTML in it. They come from anybody, so every pattern here takes time in
// proportion to the text, whatever that is.

/**
 * Matches comments and code. Whichever begins first counts: a comment may hold code, and code a comment. Code between
 * four backticks may hold three. "\ue000" and "\ue001" match too, since they mark the places of kept text below.
 */
const COMMENT_OR_CODE = new RegExp(
  [
    '<!--.*?(?:--!?>|$)',
    String.raw`(\`{3,}).*?(?:(?<!\`)\1\`*|$)`,
    String.raw`(\`{1,2})[^\`\n]+\2`,
    String.raw`(?<![^\n])(?:[ \t>]|(?:[-*+]|\d{1,9}[.)])[ \t])*(~{3,}).*?(?:\n[ \t>]*\3~*[ \t]*(?![^\n])|$)`,
    '[\ue000\ue001]+',
  ].join('|'),
  'gs',
);
const KEPT = /\ue000(\d+)\ue001/g;
/** Matches the head of a table, the line of signs below it, and its rows. */
const TABLE = /^.*\n(?=.*\|)[ \t>|:-]+$(?:\n.*\|.*)*/gm;
const CELL = /(?:\\.|[^|\\\n])+/g;

const HEADINGS = tagsOf('h[1-6]');
const BREAKS = tagsOf('br|p');
const ITEMS = new RegExp(`${tagsOf('li').source}(\\s*)`, 'gi');
const LISTS = tagsOf('[uo]l');
const BOLD = tagsOf('b|strong');
const ITALIC = tagsOf('i|em');
const LINKS = tagsOf('a');
const HREF = /(?<=\shref=")[^"]*|(?<=\shref=')[^']*/i;
const IMAGES = tagsOf('img');
const SRC = /(?<=\ssrc=")[^"]*|(?<=\ssrc=')[^']*/i;
const WRAPPERS = tagsOf('sub|sup|summary|details|span|div');
const OTHERS = tagsOf(`(?!code\\b)(?:${HTML_ELEMENTS})`);
const CODE = tagsOf('code');

export function htmlishToMarkdown(text: string): string {
  const kept: string[] = [];
  const keep = (piece: string) => `\ue000${kept.push(piece) - 1}\ue001`;
  const restore = (piece: string) => piece.replace(KEPT, (_, index) => kept[index] ?? '');
  const prose = normalizeLineEndings(text)
    .replace(COMMENT_OR_CODE, (piece) => (/^(?:<!--|[\ue000\ue001])/.test(piece) ? ' ' : keep(piece)))
    .replace(TABLE, (table) => keep(restore(table.replace(CELL, cellToMarkdown))));
  return restore(htmlishProseToMarkdown(prose)).trim();
}

/** Converts a cell of a table, which has to stay on its line. The parser reads "&#10;" as a line break. */
function cellToMarkdown(cell: string): string {
  if (!/<|\]\(/.test(cell)) return cell;
  return htmlishProseToMarkdown(cell.replace(HEADINGS, '\n'))
    .split('\n')
    .filter((line) => line.trim() && line !== '```')
    .join('&#10;')
    .replace(/(?<!\\)\|/g, '\\|');
}

/** Converts text that has no comments and no code between backticks. */
export function htmlishProseToMarkdown(prose: string): string {
  const headed = replaceElements(prose, HEADINGS, /^/, (title, _, name) => {
    return `\n${'#'.repeat(Number(name.charAt(1)))} ${title.trim()}\n`;
  });
  const inLines = headed
    .replace(BREAKS, '\n')
    .replace(ITEMS, (_, slash, __, ___, space) => (slash ? space : '\n- '))
    .replace(LISTS, '\n');
  const bold = replaceElements(inLines, BOLD, /^$/, (words) => `**${words}**`);
  const italic = replaceElements(bold, ITALIC, /^$/, (words) => `*${words}*`);
  const linked = replaceElements(italic, LINKS, HREF, (label, address) => `[${label}](${inMarkdown(address)})`)
    .replace(IMAGES, (tag, _, __, attributes) => {
      const [address] = SRC.exec(attributes) ?? [];
      return address ? `![](${inMarkdown(address)})` : tag;
    })
    .replace(/\]\(\/\//g, '](https://')
    .replace(/\]\(\//g, `](${__GITHUB_SITE__}/`);
  const untagged = linked.replace(WRAPPERS, '').replace(OTHERS, ' ');
  // Code comes last, since what it shows may look like a tag.
  return replaceElements(untagged, CODE, /^$/, (code) => inBackticks(decodeEntities(code)))
    .replace(CODE, ' ')
    .replace(/^[ \t]+$/gm, '')
    .replace(/\n{3,}/g, '\n\n');
}

const inBackticks = (code: string) => (code.includes('\n') ? ['', '```', code, '```', ''].join('\n') : `\`${code}\``);

/** Escapes the characters that would end an address in markdown. */
const inMarkdown = (address: string) => address.replace(/[ ()]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`);

/** Replaces each element whose attributes match, up to the next closing tag of its name. */
function replaceElements(
  text: string,
  tags: RegExp,
  attributes: RegExp,
  write: (inner: string, attribute: string, name: string) => string,
): string {
  // An opening tag without a closing tag after it stays as it is. Otherwise, each would search the rest of the text in
  // vain.
  const lastClosers = new Map<string, number>();
  for (const { 1: slash, 2: name = '', index } of text.matchAll(tags))
    if (slash) lastClosers.set(name.toLowerCase(), index);
  let result = '';
  let end = 0;
  let opener: { end: number; name: string; attribute: string } | null = null;
  for (const { 0: tag, 1: slash, 2: anyName = '', 3: attributesText = '', index } of text.matchAll(tags)) {
    const name = anyName.toLowerCase();
    if (opener) {
      if (!slash || name !== opener.name) continue;
      result += write(text.slice(opener.end, index), opener.attribute, name);
      end = index + tag.length;
      opener = null;
    } else if (!slash && index < (lastClosers.get(name) ?? 0)) {
      const match = attributes.exec(attributesText);
      if (!match) continue;
      result += text.slice(end, index);
      opener = { end: index + tag.length, name, attribute: match[0] };
    }
  }
  return result + text.slice(end);
}
