import type { ReactNode } from 'react';
import { escapePattern } from '../../components/ui/escape-pattern';
import { cutIntoSections } from '../../components/ui/long-text';
import { hasLongWord } from '../../components/ui/long-word';
import { quickToDraw } from '../../components/ui/quick-text';
import { OutsideLink } from '../../references/outside-link';
import { GrowingRows } from '../card/growing-rows';
import { decodeEntities } from '../decode-entities';
import { withEmoji } from './slack-emoji';

// Slack writes mentions and links between angle brackets, and emoji by their names between colons. Elsewhere, these
// characters are escaped.

const ENTITY_RE = /<([^<>]+)>/;
const LINK_RE = /^(https?|mailto|tel):/i;
const CHANNEL_ID_RE = /^[CG]\w+$/;

interface SlackTextProps {
  text: string;
  /** The search whose words are marked. */
  query?: string;
}

export function SlackText({ text, query = '' }: SlackTextProps) {
  const hits = patternOf(termsFromQuery(query));
  // `split` puts every text between angle brackets at an odd index.
  const nodes = quickToDraw(text)
    .split(ENTITY_RE)
    .map((piece, index) => {
      const entity = index % 2 === 1 ? renderEntity(piece, index) : null;
      return entity ?? renderPlain(index % 2 === 1 ? `<${piece}>` : piece, hits, index);
    });
  return hasLongWord(text) ? <span className="letters-apart">{nodes}</span> : nodes;
}

/** Returns null for text that only looks like a mention or a link. */
function renderEntity(body: string, key: number): ReactNode {
  const bar = body.indexOf('|');
  const target = decodeEntities(bar < 0 ? body : body.slice(0, bar));
  const label = bar < 0 ? '' : decodeEntities(body.slice(bar + 1)); // empty for some channels
  const name = target.slice(1);
  if (LINK_RE.test(body)) return <SlackLink key={key} href={target} label={label || target} />;
  switch (body[0]) {
    case '@':
      return <MentionChip key={key} label={`@${label || name}`} />;
    case '#':
      return <MentionChip key={key} label={`#${label || (CHANNEL_ID_RE.test(name) ? 'channel' : name)}`} />;
    case '!':
      return <MentionChip key={key} label={label || `@${name.replace(/\^.*/s, '')}`} />;
    default:
      return null;
  }
}

function renderPlain(text: string, hits: RegExp | null, key: number): ReactNode {
  return highlightPlain(withEmoji(decodeEntities(text)), hits, key);
}

function highlightPlain(text: string, hits: RegExp | null, key: number): ReactNode {
  if (!hits) return text;
  return text.split(hits).map((piece, index) =>
    index % 2 === 1 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: pieces never move
      <mark key={`${key}-${index}`} className="bg-accent/18 text-highlight rounded-hit px-px">
        {piece}
      </mark>
    ) : (
      piece
    ),
  );
}

const MODIFIER_RE = /\b(in|from|to|before|after|on|during|with|has|is):\S+/gi;

/** Returns the words that a search looks for, without filters like "in:#general". */
export const termsFromQuery = (query: string) =>
  query
    .replace(MODIFIER_RE, '')
    .split(/[\s"“”]+/)
    .filter((term) => term.length > 1);

/** Returns a pattern for all words. Where several begin at the same place, the first one counts. */
function patternOf(terms: readonly string[]): RegExp | null {
  return terms.length > 0 ? new RegExp(`(${terms.map(escapePattern).join('|')})`, 'gi') : null;
}

const MentionChip = ({ label }: { label: string }) => (
  <span className="bg-accent/16 text-highlight rounded-mention px-0.5 font-medium">{label}</span>
);

const SlackLink = ({ href, label }: { href: string; label: string }) => (
  <OutsideLink url={href} linkClass="hover:text-highlight underline underline-offset-2">
    {label}
  </OutsideLink>
);

/** About how high a section is. */
const SECTION_PX = 1200;
/** A long line may be cut after these characters, so that no mention, link or word is cut in half. */
export const LINE_CUTS = ['>', ' '];

/** The text of a message, with its line breaks. Sections of a long one are drawn as somebody scrolls to them. */
export const SlackMessageText = ({ text }: { text: string }) => (
  <div className="wrap-anywhere whitespace-pre-line">
    <GrowingRows
      step={1}
      rowPx={SECTION_PX}
      rows={cutIntoSections(text, LINE_CUTS).map((section, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: sections never move
        <div key={index}>
          <SlackText text={section} />
        </div>
      ))}
    />
  </div>
);
