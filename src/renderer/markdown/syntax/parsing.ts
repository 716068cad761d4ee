import type { Paragraph, PhrasingContent, Root, RootContent } from 'mdast';
import remarkParse from 'remark-parse';
import { unified } from 'unified';
import { visit } from 'unist-util-visit';
import { lastGap } from './blocks';
import { restoreFileMarkers } from './file-references';
import { REMARK_PLUGINS, REMARK_PLUGINS_SOFT } from './plugins';

const parsers = {
  hard: unified().use(remarkParse).use(REMARK_PLUGINS).freeze(),
  soft: unified().use(remarkParse).use(REMARK_PLUGINS_SOFT).freeze(),
};

/** Quotes and lists within each other. The parser takes seconds for some thousands, or overflows. */
const TOO_DEEP_RE = /^(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])[ \t])){100}.*[^-*\s]/m;

export type LineBreaks = keyof typeof parsers;

export interface ParsedBlock {
  source: string;
  /** What is defined elsewhere: the parser takes references to anything else for text. */
  labels: readonly string[];
  children: readonly RootContent[];
}

type Parse = (text: string, offset: number) => RootContent[];

/** With all steps on the syntax tree. Of a long list or table that has grown, only the end is parsed anew. */
export function parseBlock(
  source: string,
  labels: readonly string[],
  breaks: LineBreaks,
  before?: ParsedBlock,
): ParsedBlock {
  if (TOO_DEEP_RE.test(source)) return { source, labels, children: [plainText(source)] };
  const definitions = labels.map((label) => `[${label}]: x\n\n`).join('') + (labels.length > 0 ? '***\n\n' : '');
  const parse: Parse = (text, offset) => {
    const parser = parsers[breaks];
    const root = parser.runSync(parser.parse(definitions + text)) as Root;
    const own = root.children.filter(({ position }) => Number(position?.start.offset) >= definitions.length);
    visit({ type: 'root', children: own } as Root, ({ position }) => {
      if (position) position.start.offset = Number(position.start.offset) - definitions.length + offset;
    });
    return own;
  };
  const hasGrown = before && source.startsWith(before.source) && String(labels) === String(before.labels);
  try {
    return { source, labels, children: hasGrown ? parseGrown(before, source, parse) : parse(source, 0) };
  } catch (error) {
    console.warn('[markdown] shown as plain text:', error);
    return { source, labels, children: [plainText(source)] };
  }
}

function plainText(source: string): Paragraph {
  return {
    type: 'paragraph',
    children: [{ type: 'text', value: restoreFileMarkers(source).trimEnd() }],
    data: { hProperties: { className: ['whitespace-pre-wrap'] } },
  };
}

/** What follows can change the last two parts at most, be they items, rows or what stands side by side. */
function parseGrown({ children }: ParsedBlock, source: string, parse: Parse): RootContent[] {
  const last = children.at(-1);
  const grown =
    last?.type === 'paragraph' ? parseGrownParagraph(last, source, parse) : parseGrownParts(last, source, parse);
  if (grown) return [...children.slice(0, -1), ...grown];
  const first = lastApart(source, children);
  const start = first > 0 ? startOfLine(source, children[first]) : 0;
  return [...children.slice(0, first), ...parse(source.slice(start), start)];
}

/** The last but one or an earlier child, with which a parse can begin; or 0. */
function lastApart(source: string, children: readonly RootContent[]) {
  return Math.max(
    0,
    children.findLastIndex((_, index) => index < children.length - 1 && standsApart(source, children, index)),
  );
}

/** What follows something else may read otherwise by itself: to the parser, "2. x" begins no list there. */
function standsApart(source: string, children: readonly RootContent[], index: number) {
  const start = startOfLine(source, children[index]);
  const lineBefore = source.slice(source.lastIndexOf('\n', start - 2) + 1, start);
  return /^[\s>]*$/.test(lineBefore) && !['code', 'definition'].includes(children[index - 1]?.type ?? '');
}

function parseGrownParts(before: RootContent | undefined, source: string, parse: Parse): RootContent[] | null {
  if (before?.type !== 'list' && before?.type !== 'table' && before?.type !== 'blockquote') return null;
  const first = before.type === 'blockquote' ? lastApart(source, before.children) : before.children.length - 2;
  if (first < 1) return null;
  const start = startOfLine(source, before.children[first]);
  const isTable = before.type === 'table';
  const head = isTable ? source.slice(startOfLine(source, before), startOfLine(source, before.children[1])) : '';
  const [grown, ...after] = parse(head + source.slice(start), start - head.length) as [typeof before];
  const children = [...before.children.slice(0, first), ...grown.children.slice(isTable ? 1 : 0)];
  return [{ ...before, children } as typeof before, ...after];
}

function startOfLine(source: string, node: RootContent | undefined) {
  return source.lastIndexOf('\n', Number(node?.position?.start.offset) - 1) + 1;
}

/** Of a long paragraph, what is parsed and drawn by itself. All but the first begin with a space or a line break. */
export interface Stretch {
  type: 'stretch';
  children: PhrasingContent[];
  start: number;
}

const STRETCH_CHARS = 2000;
/** In text: what may be the beginning of something that ends further on. */
const OPENING_RE = /[`\\]|\$\$|~~|\*(?=\S)|(?<![\p{L}\p{N}])_(?=\S)|\[(?![^[\]]*\])|<(?=[a-z/!?])/iu;

function parseGrownParagraph(before: Paragraph, source: string, parse: Parse): RootContent[] | null {
  const stretches = stretchesOf(before);
  const { start = 0 } = stretches.at(-1) ?? {};
  const parseStretch = (from: number, to?: number) => {
    // After a letter, it reads as text that goes on.
    const letter = from > (stretches[0]?.start ?? 0) ? 'x' : '';
    const [paragraph, ...after] = parse(letter + source.slice(from, to), from - letter.length);
    if (paragraph?.type !== 'paragraph') return null;
    const [first, ...others] = paragraph.children;
    const withoutLetter =
      first?.type === 'text' && first.value !== letter ? [{ ...first, value: first.value.slice(1) }] : [];
    const children = letter ? [...withoutLetter, ...others] : paragraph.children;
    return { stretch: { type: 'stretch', children, start: from } satisfies Stretch, after };
  };

  const settled = source.slice(start, -STRETCH_CHARS);
  const cut = start + settled.slice(0, Math.max(0, lastGap(settled))).trimEnd().length;
  const done = cut > start + STRETCH_CHARS ? parseStretch(start, cut) : null;
  const isCut = done?.after.length === 0 && isClosed(done.stretch);
  if (!isCut && stretches.length === 1) return null;
  const grown = parseStretch(isCut ? cut : start);
  if (!grown) return null;
  const children: unknown[] = [...stretches.slice(0, -1), ...(isCut ? [done.stretch] : []), grown.stretch];
  return [{ ...before, children: children as PhrasingContent[] }, ...grown.after];
}

function stretchesOf({ children, position }: Paragraph): Stretch[] {
  const [first] = children as unknown as Stretch[];
  if (first?.type === 'stretch') return children as unknown as Stretch[];
  return [{ type: 'stretch', children, start: Number(position?.start.offset) }];
}

const isClosed = ({ children }: Stretch) =>
  children.every((child) => child.type !== 'text' || !OPENING_RE.test(child.value));
