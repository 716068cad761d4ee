import type { List, Paragraph, Root, RootContent, Table } from 'mdast';
import remarkParse from 'remark-parse';
import { unified } from 'unified';
import { visit } from 'unist-util-visit';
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
  if ((last?.type === 'list' || last?.type === 'table') && last.children.length > 3) {
    return [...children.slice(0, -1), ...parseGrownParts(last, source, parse)];
  }
  const first = children.findLastIndex(
    (_, index) => index < children.length - 1 && standsApart(source, children, index),
  );
  const start = first > 0 ? startOfLine(source, children[first]) : 0;
  return [...children.slice(0, Math.max(0, first)), ...parse(source.slice(start), start)];
}

/** What follows something else may read otherwise by itself: to the parser, "2. x" begins no list there. */
function standsApart(source: string, children: readonly RootContent[], index: number) {
  const start = startOfLine(source, children[index]);
  const lineBefore = source.slice(source.lastIndexOf('\n', start - 2) + 1, start);
  return lineBefore.trim() === '' && !['code', 'definition'].includes(children[index - 1]?.type ?? '');
}

function parseGrownParts(before: List | Table, source: string, parse: Parse): RootContent[] {
  const start = startOfLine(source, before.children.at(-2));
  const isTable = before.type === 'table';
  const head = isTable ? source.slice(startOfLine(source, before), startOfLine(source, before.children[1])) : '';
  const [grown, ...after] = parse(head + source.slice(start), start - head.length) as [typeof before];
  const children = [...before.children.slice(0, -2), ...grown.children.slice(isTable ? 1 : 0)];
  return [{ ...before, children } as typeof before, ...after];
}

function startOfLine(source: string, node: RootContent | undefined) {
  return source.lastIndexOf('\n', Number(node?.position?.start.offset) - 1) + 1;
}
