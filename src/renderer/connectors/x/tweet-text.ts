import { cashtagUrl, hashtagUrl, profileUrl } from './x-links';

/** Addresses, mentions, hashtags and cashtags. */
const ENTITY = /https?:\/\/\S+|[@#$]\w+/g;

/** A word that links to a tweet, to its pictures, or to anything through X's link shortener. */
const SELF_LINK =
  /^https?:\/\/(?:t\.co\/\w+|(?:[\w.-]+\.)?(?:x|twitter)\.com\/\S*\/status\/\d+\S*|pic\.(?:x|twitter)\.com\/\S+)$/i;

const LEADING_MENTIONS = /^(?:@\w+\s+)+/;

/** X ends a text with a link to what is attached to it, which is shown below. */
export function stripTrailingSelfLink(text: string): string {
  const trimmed = text.trimEnd();
  // Only looked for where a word begins: elsewhere, each letter of the words before it would be tried.
  const lastWord = /(?<=\s)\S+$/.exec(trimmed);
  return lastWord && SELF_LINK.test(lastWord[0]) ? trimmed.slice(0, lastWord.index).trimEnd() : text;
}

/** An answer begins with the names of those it is for. */
export const stripLeadingMentions = (text: string) => text.replace(LEADING_MENTIONS, '');

/** Where an entity of a text leads. */
export function hrefFor(token: string): string {
  const name = token.slice(1);
  if (token.startsWith('@')) return profileUrl(name);
  if (token.startsWith('#')) return hashtagUrl(name);
  return token.startsWith('$') ? cashtagUrl(name) : token;
}

interface TextPart {
  /** Its place in the text. */
  start: number;
  text: string;
  /** Null for plain text. */
  href: string | null;
}

/** X takes no longer text. */
const MAX_CHARS = 25_000;

/** The words of a text, and its links. */
export function splitAtEntities(text: string, maxChars = MAX_CHARS): TextPart[] {
  const shown = text.length > maxChars ? `${text.slice(0, maxChars)}…` : text;
  const parts: TextPart[] = [];
  let end = 0;
  for (const { 0: token, index: start } of shown.matchAll(ENTITY)) {
    if (start > end) parts.push({ start: end, text: shown.slice(end, start), href: null });
    parts.push({ start, text: token, href: hrefFor(token) });
    end = start + token.length;
  }
  if (end < shown.length) parts.push({ start: end, text: shown.slice(end), href: null });
  return parts;
}
