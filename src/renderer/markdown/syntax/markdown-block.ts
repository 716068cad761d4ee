import type { Definition, FootnoteDefinition, Root, RootContent } from 'mdast';
import { SKIP, visit } from 'unist-util-visit';
import { type LineBreaks, type ParsedBlock, parseBlock } from './parsing';

/** What the blocks of a text say for each other, by name. The names of footnotes begin with "^". */
export type Definitions = Map<string, Definition | FootnoteDefinition>;

/** All that is needed to draw a block. */
export interface BlockContent {
  source: string;
  children: readonly RootContent[];
  /** That other blocks define, too. */
  links: readonly Definition[];
  /** Whether it calls footnotes, and those called before it, in order: numbers follow from them. */
  hasCalls: boolean;
  earlierCalls: readonly string[];
}

const DEFINITION_RE = /^[ \t>*+\-\d.)]*\[[^\]]{1,999}\]:/m;
const LABEL_RE = /\[((?:[^\\[\]]|\\.){1,999})\]/gs;

/** A part of a text that is parsed by itself. */
export class MarkdownBlock {
  private mentioned: ReadonlySet<string> | undefined;
  private readonly mayDefine: boolean;
  private parsed: ParsedBlock | undefined;
  private content: BlockContent | undefined;

  constructor(
    readonly source: string,
    private readonly breaks: LineBreaks,
    /** What stood in its place: it may have grown. */
    before?: MarkdownBlock,
  ) {
    this.mayDefine = DEFINITION_RE.test(source);
    this.parsed = before?.parsed;
    this.content = before?.content;
  }

  /** The first definition of a name holds. */
  addDefinitions(definitions: Definitions) {
    if (!this.mayDefine) return;
    visit(rootOf(this.parse(this.parsed?.labels ?? [])), (node) => {
      if (node.type !== 'definition' && node.type !== 'footnoteDefinition') return;
      const name = (node.type === 'definition' ? '' : '^') + node.identifier;
      if (!definitions.has(name)) definitions.set(name, node);
    });
  }

  /** The same object as before if nothing has changed in it. Adds the footnotes that the block calls. */
  contentAmong(definitions: Definitions, calls: string[]): BlockContent {
    const labels = definitions.size === 0 ? [] : [...this.names()].filter((name) => definitions.has(name));
    const isAlone = labels.length === 0 && this.parsed?.labels.length === 0;
    if (isAlone && this.content?.source === this.source) return this.content;
    const children = this.parse(labels);
    const links = labels.flatMap((name) => definitions.get(name) ?? []).filter((node) => node.type === 'definition');
    const own = labels.some((name) => name.startsWith('^')) ? callsIn(children) : [];
    const hasCalls = own.length > 0;
    const content = { source: this.source, children, links, hasCalls, earlierCalls: hasCalls ? [...calls] : [] };
    calls.push(...own);
    this.content = keepIfSame(this.content, content);
    return this.content;
  }

  /** Those that come after it have later numbers, also while it is not drawn. */
  callsFootnotes(definitions: Definitions) {
    return definitions.size > 0 && [...this.names()].some((name) => name.startsWith('^') && definitions.has(name));
  }

  /** What may be a reference. */
  private names() {
    this.mentioned ??= new Set(Array.from(this.source.matchAll(LABEL_RE), ([, label = '']) => nameOf(label)));
    return this.mentioned;
  }

  private parse(labels: readonly string[]) {
    if (this.parsed?.source !== this.source || String(this.parsed.labels) !== String(labels)) {
      this.parsed = parseBlock(this.source, labels, this.breaks, this.parsed);
    }
    return this.parsed.children;
  }
}

/** As the parser compares them. A label can go on in the next line of a quote. */
function nameOf(label: string) {
  return label
    .replace(/\n[ \t>]*|[ \t]+/g, ' ')
    .trim()
    .toLowerCase()
    .toUpperCase()
    .toLowerCase();
}

const rootOf = (children: readonly RootContent[]): Root => ({ type: 'root', children: [...children] });

function callsIn(children: readonly RootContent[]) {
  const calls: string[] = [];
  visit(rootOf(children), (node) => {
    if (node.type === 'footnoteDefinition') return SKIP;
    if (node.type === 'footnoteReference') calls.push(node.identifier.toUpperCase());
  });
  return calls;
}

export function definitionsIn(blocks: readonly MarkdownBlock[]): Definitions {
  const definitions: Definitions = new Map();
  for (const block of blocks) block.addDefinitions(definitions);
  return definitions;
}

/** What stands below the text. Read it after the blocks: footnotes, too, can refer to what others define. */
export function footnotesIn(blocks: readonly MarkdownBlock[], calls: readonly string[]): BlockContent {
  const all = calls.length > 0 ? [...definitionsIn(blocks).values()] : [];
  return {
    source: '',
    children: all.filter((node) => node.type === 'footnoteDefinition'),
    links: all.filter((node) => node.type === 'definition'),
    hasCalls: true,
    earlierCalls: calls,
  };
}

/** Content that says the same is not drawn again, nor are its items if all links lead where they led. */
export function keepIfSame(before: BlockContent | undefined, content: BlockContent): BlockContent {
  if (!before || !areSame(before.links.map(addressOf), content.links.map(addressOf))) return content;
  const isSame = areSame(before.children, content.children) && areSame(before.earlierCalls, content.earlierCalls);
  return isSame ? before : { ...content, links: before.links };
}

const addressOf = ({ identifier, url, title }: Definition) => `${identifier} ${url} ${title}`;

export const areSame = (one: readonly unknown[], other: readonly unknown[]) =>
  one === other || (one.length === other.length && one.every((value, index) => value === other[index]));
