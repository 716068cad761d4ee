import { beginningOf } from '@vorn/gateway-api/cut-short';
import { decodeEntities, HTML_ELEMENTS, tagsOf } from './html';

// Pull requests bring titles and bodies as GitHub stores them: markdown with HTML in it.

const HTML_COMMENT = /<!--.*?(?:-->|--!>|$)/gs;
const TAGS = tagsOf(HTML_ELEMENTS);
/** Matches tags that leave no space when they are removed, since they stand within words and before full stops. */
const TAGS_IN_WORDS = tagsOf('a|b|code|em|i|span|strong|su[bp]');
/** Captures the bracketed text, which may hold one more pair of brackets. */
const LINK = /!?\[((?:[^[\]]|\[[^[\]]*\])*)\]\([^)]*\)/g;
const BARE_LINK = /<(https?:[^\s<>]+)>/gi;
/** Captures an underscore within a word, as in a name from code. It is no emphasis, and stays. */
const EMPHASIS = /([\p{L}\p{N}]_+(?=[\p{L}\p{N}]))|[*_`]+|~~+/gu;
const NOISE_LINE = /^(?:\[\/\/\]: #|--!?>|<br\s*\/?>)/i;
const HEADING_LINE = /^(?:#{1,6}\s+\S|<h[1-6][ >].*<\/h[1-6]>$)/i;
export const stripAll = (text: string, pattern: RegExp) => text.replace(pattern, ' ');

/** Returns a line of markdown as plain text. */
export function stripInline(line: string): string {
  const withoutTags = stripAll(line.replace(TAGS_IN_WORDS, ''), TAGS);
  const words = upToLast(')', withoutTags, (text) => text.replace(LINK, '$1'))
    .replace(BARE_LINK, '$1')
    .replace(EMPHASIS, '$1')
    .replace(/^ {0,3}#{1,6}\s+/, '')
    .replace(/^ {0,3}[-*+]\s+/, '')
    .replace(/^ {0,3}\d{1,3}[.)]\s+/, '')
    .replace(/^ {0,3}> ?/, '');
  return decodeEntities(words);
}

/**
 * Applies the change only up to the last `closer`, with which every match ends. Beyond it, the pattern would search the
 * rest of the text in vain for each opener, which takes quadratic time.
 */
function upToLast(closer: string, text: string, change: (text: string) => string) {
  const end = text.lastIndexOf(closer) + 1;
  return change(text.slice(0, end)) + text.slice(end);
}

/** The first paragraph of prose in a description, as plain text. */
export function prBodySnippet(body: string | null | undefined, maxChars = 480): string {
  const paragraph: string[] = [];
  for (const line of stripAll(body ?? '', HTML_COMMENT).split(/\r?\n/)) {
    const trimmed = line.trim();
    if (HEADING_LINE.test(trimmed) || NOISE_LINE.test(trimmed)) continue;
    const words = trimmed && stripInline(line).trim();
    if (words) paragraph.push(words);
    else if (paragraph.length > 0) break;
  }
  return shorten(paragraph.join(' ').replace(/\s+/g, ' ').trim(), maxChars);
}

/** Cuts between two words, unless that would lose much. */
function shorten(text: string, maxChars: number) {
  if (text.length <= maxChars) return text;
  const cut = beginningOf(text, maxChars);
  const lastSpace = cut.lastIndexOf(' ');
  return `${cut.slice(0, lastSpace > maxChars * 0.6 ? lastSpace : undefined).trimEnd()}…`;
}
