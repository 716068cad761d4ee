import { areSame } from '@vorn/client-core/store/are-same';
import type { Definition, FootnoteDefinition, Root, RootContent } from 'mdast';
import { SKIP, visit } from 'unist-util-visit';
import { hasLongWord, LONG_WORD_CHARS } from '../../components/ui/long-word';
import { type LineBreaks, namesIn, type ParsedBlock, parseBlock } from './parse-block';

/** The link and footnote definitions of all blocks of a text, by name. The names of footnotes begin with "^". */
export type Definitions = Map<string, Definition | FootnoteDefinition>;

/** All that is needed to draw a block. */
export interface BlockContent {
  source: string;
  children: readonly RootContent[];
  /** The definitions that the block refers to, from any block. */
  links: readonly Definition[];
  /**
   * Whether the block calls footnotes; `earlierCalls` are those that earlier blocks call. Footnotes are numbered in
   * this order.
   */
  hasCalls: boolean;
  earlierCalls: readonly string[];
}

const DEFINITION_RE = /^[ \t>*+\-\d.)]*\[[^\]]{1,999}\]:/m;

/** A part of a text that is parsed by itself. */
export class MarkdownBlock {
  readonly hasLongWord: boolean;
  private mentioned: ReadonlySet<string> | undefined;
  private readonly mayDefine: boolean;
  private parsed: ParsedBlock | undefined;
  private content: BlockContent | undefined;

  constructor(
    readonly source: string,
    private readonly breaks: LineBreaks,
    /** The block that was in this place before, which may have grown into this one. */
    before?: MarkdownBlock,
    /** Marks that end what is still open. */
    readonly closing = '',
  ) {
    const grown = before && source.startsWith(before.source) ? before : null;
    // When the text has grown, only its new end is searched.
    this.hasLongWord =
      grown?.hasLongWord || hasLongWord(source.slice(Math.max(0, (grown?.source.length ?? 0) - LONG_WORD_CHARS)));
    this.mayDefine = DEFINITION_RE.test(source);
    this.parsed = before?.parsed;
    this.content = before?.content;
  }

  /** Adds the block's definitions. The first one of a name counts. */
  addDefinitions(definitions: Definitions) {
    if (!this.mayDefine) return;
    visit(rootOf(this.parse(this.parsed?.labels ?? [])), (node) => {
      if (node.type !== 'definition' && node.type !== 'footnoteDefinition') return;
      const name = (node.type === 'definition' ? '' : '^') + node.identifier;
      if (!definitions.has(name)) definitions.set(name, node);
    });
  }

  /**
   * Returns the same object as before if nothing has changed in it. Adds to `calls` the footnotes that the block calls.
   */
  contentAmong(definitions: Definitions, calls: string[]): BlockContent {
    const labels = definitions.size === 0 ? [] : [...this.names()].filter((name) => definitions.has(name));
    const isAlone = labels.length === 0 && this.parsed?.labels.length === 0;
    if (isAlone && this.content?.source === this.source && this.parsed?.closing === this.closing) return this.content;
    const children = this.parse(labels);
    const links = labels.flatMap((name) => definitions.get(name) ?? []).filter((node) => node.type === 'definition');
    const notes = labels.filter((name) => name.startsWith('^')).map((name) => name.slice(1).toUpperCase());
    // What shows as it was written calls its footnotes, too: they would not show otherwise.
    const own = notes.length === 0 || this.parsed?.isPlain ? notes : callsIn(children);
    const hasCalls = own.length > 0;
    const content = { source: this.source, children, links, hasCalls, earlierCalls: hasCalls ? [...calls] : [] };
    calls.push(...own);
    this.content = keepIfSame(this.content, content);
    return this.content;
  }

  /**
   * Returns whether the block calls footnotes. Such a block is parsed even before it is drawn, since the numbers of
   * later footnotes depend on it.
   */
  callsFootnotes(definitions: Definitions) {
    return definitions.size > 0 && [...this.names()].some((name) => name.startsWith('^') && definitions.has(name));
  }

  private names() {
    this.mentioned ??= namesIn(this.source);
    return this.mentioned;
  }

  private parse(labels: readonly string[]) {
    const { source, closing, parsed } = this;
    const isKnown = parsed?.source === source && parsed.closing === closing && String(parsed.labels) === String(labels);
    this.parsed = isKnown ? parsed : parseBlock(source, labels, this.breaks, parsed, closing);
    return this.parsed.children;
  }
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

/**
 * Returns the footnotes below the text. Call it after `contentAmong` of all blocks, which finds the definitions that
 * footnotes refer to.
 */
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

/**
 * Returns the earlier content if both say the same, so that it is not drawn again. If only the links do, it keeps the
 * earlier `links`, so that unchanged items are not drawn again.
 */
export function keepIfSame(before: BlockContent | undefined, content: BlockContent): BlockContent {
  if (!before || !areSame(before.links.map(addressOf), content.links.map(addressOf))) return content;
  const isSame = areSame(before.children, content.children) && areSame(before.earlierCalls, content.earlierCalls);
  return isSame ? before : { ...content, links: before.links };
}

const addressOf = ({ identifier, url, title }: Definition) => `${identifier} ${url} ${title}`;
