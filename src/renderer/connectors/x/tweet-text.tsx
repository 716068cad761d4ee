import { cutShort } from '@vorn/gateway-api/cut-short';
import { hasLongWord } from '../../components/ui/long-word';
import { quickToDraw } from '../../components/ui/quick-text';
import { cashtagUrl, hashtagUrl, profileUrl } from './x-links';

/** Addresses, mentions, hashtags and cashtags. */
const ENTITY = /(https?:\/\/\S+|[@#$]\w+)/;

/** A word that links to a tweet, to its pictures, or to anything through X's link shortener. */
const SELF_LINK =
  /^https?:\/\/(?:t\.co\/\w+|(?:[\w.-]+\.)?(?:x|twitter)\.com\/\S*\/status\/\d+\S*|pic\.(?:x|twitter)\.com\/\S+)$/i;

/** Matches the names with which an answer begins, of those whom it is for. */
const LEADING_MENTIONS = /^(?:@\w+\s+)+/;

/** Removes the last word if it links to an attachment, which is shown below the text. */
function stripTrailingSelfLink(text: string): string {
  const trimmed = text.trimEnd();
  // Tried only where a word begins. Elsewhere, each letter of the text would be tried, too.
  const lastWord = /(?<=\s)\S+$/.exec(trimmed);
  return lastWord && SELF_LINK.test(lastWord[0]) ? trimmed.slice(0, lastWord.index).trimEnd() : text;
}

/** Returns where a mention, tag or address leads. */
export function hrefFor(token: string): string {
  const name = token.slice(1);
  if (token.startsWith('@')) return profileUrl(name);
  if (token.startsWith('#')) return hashtagUrl(name);
  return token.startsWith('$') ? cashtagUrl(name) : token;
}

interface TweetTextOptions {
  /** Removes the link to the attachment, which is shown below the text. */
  stripTrailingLink?: boolean;
  /** Removes the names of those whom the tweet answers, who are shown above. */
  stripLeadingMentions?: boolean;
  maxChars?: number;
}

/** Limits a text to a little more than a page. X shows the rest: drawing a megabyte would freeze the window. */
const MAX_CHARS = 5_000;
const MAX_LINKS = 100;

/** Splits the text that is shown into plain text and entities. Entities have odd indexes. */
export function tweetTextParts(text: string, options: TweetTextOptions): string[] {
  const { stripTrailingLink = false, stripLeadingMentions = false, maxChars = MAX_CHARS } = options;
  const cut = cutShort(stripTrailingLink ? stripTrailingSelfLink(text) : text, maxChars);
  const parts = (stripLeadingMentions ? cut.replace(LEADING_MENTIONS, '') : cut).split(ENTITY);
  const linked = 2 * MAX_LINKS;
  return parts.length > linked ? [...parts.slice(0, linked), parts.slice(linked).join('')] : parts;
}

interface TweetTextProps extends TweetTextOptions {
  text: string;
  className?: string;
}

/** The text of a tweet. Its names, tags and addresses are links. */
export function TweetText({ text, className = '', ...options }: TweetTextProps) {
  const parts = tweetTextParts(quickToDraw(text), options);
  return (
    <p
      className={`max-w-measure wrap-anywhere whitespace-pre-wrap ${parts.some(hasLongWord) ? 'letters-apart' : ''} ${className}`}
    >
      {parts.map((part, index) =>
        index % 2 === 0 ? (
          part
        ) : (
          <a
            // biome-ignore lint/suspicious/noArrayIndexKey: a text never changes
            key={index}
            href={hrefFor(part)}
            target="_blank"
            rel="noopener noreferrer"
            className="text-x-accent decoration-x-accent/40 underline decoration-1 underline-offset-2 hover:decoration-current"
          >
            {part}
          </a>
        ),
      )}
    </p>
  );
}
