import { cashtagUrl, hashtagUrl, profileUrl } from './x-links';

/** Addresses, mentions, hashtags and cashtags. */
const ENTITY = /(https?:\/\/\S+|[@#$]\w+)/;

/** A word that links to a tweet, to its pictures, or to anything through X's link shortener. */
const SELF_LINK =
  /^https?:\/\/(?:t\.co\/\w+|(?:[\w.-]+\.)?(?:x|twitter)\.com\/\S*\/status\/\d+\S*|pic\.(?:x|twitter)\.com\/\S+)$/i;

/** An answer begins with the names of those it is for. */
const LEADING_MENTIONS = /^(?:@\w+\s+)+/;

/** X ends a text with a link to what is attached to it, which is shown below. */
function stripTrailingSelfLink(text: string): string {
  const trimmed = text.trimEnd();
  // Only looked for where a word begins: elsewhere, each letter of the words before it would be tried.
  const lastWord = /(?<=\s)\S+$/.exec(trimmed);
  return lastWord && SELF_LINK.test(lastWord[0]) ? trimmed.slice(0, lastWord.index).trimEnd() : text;
}

/** Where an entity of a text leads. */
export function hrefFor(token: string): string {
  const name = token.slice(1);
  if (token.startsWith('@')) return profileUrl(name);
  if (token.startsWith('#')) return hashtagUrl(name);
  return token.startsWith('$') ? cashtagUrl(name) : token;
}

export interface TweetTextOptions {
  /** What it links to is shown below. */
  stripTrailingLink?: boolean;
  /** Whom it answers is shown above. */
  stripLeadingMentions?: boolean;
  maxChars?: number;
}

/** More than a page. X shows the rest of a text, and a window that draws a megabyte stands still for seconds. */
const MAX_CHARS = 5_000;
const MAX_LINKS = 100;

/** What is shown of a text. Every second part, beginning with the second, is an entity. */
export function tweetTextParts(text: string, options: TweetTextOptions): string[] {
  const { stripTrailingLink = false, stripLeadingMentions = false, maxChars = MAX_CHARS } = options;
  const ended = stripTrailingLink ? stripTrailingSelfLink(text) : text;
  const cut = ended.length > maxChars ? `${ended.slice(0, maxChars)}…` : ended;
  const parts = (stripLeadingMentions ? cut.replace(LEADING_MENTIONS, '') : cut).split(ENTITY);
  const linked = 2 * MAX_LINKS;
  return parts.length > linked ? [...parts.slice(0, linked), parts.slice(linked).join('')] : parts;
}
