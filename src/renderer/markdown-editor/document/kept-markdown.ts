import type { Node as PmNode, Schema } from '@tiptap/pm/model';
import { carryChange, withoutEscapes } from './carry-change';
import type { Bullet } from './markdown-grammar';
import { documentOf, readMarkdown, type SourceBlock } from './read-markdown';
import { blocksOf, writeMarkdown } from './write-markdown';

/**
 * The markdown of a document that is being edited. What nobody edits stays as it was written, to the letter: the
 * editor's nodes keep their identity until something in them changes, so each unchanged one leads to its source.
 */
export class KeptMarkdown {
  readonly #schema: Schema;
  #head = '';
  #tail = '';
  #blocks: readonly SourceBlock[] = [];
  #asRead = new WeakSet<PmNode>();
  /** Original blocks that were edited or removed, by their text. If one comes back, as by undo, so does its source. */
  readonly #earlier = new Map<string, SourceBlock>();

  constructor(schema: Schema) {
    this.#schema = schema;
  }

  /** Replaces the whole markdown. The editor then shows the returned document. */
  read(markdown: string): PmNode {
    const { head, blocks } = this.#readChanged(markdown) ?? readMarkdown(this.#schema, markdown);
    this.#head = head;
    const last = blocks.at(-1);
    this.#tail = last?.gap ?? '';
    this.#blocks = last ? [...blocks.slice(0, -1), { ...last, gap: '' }] : [];
    this.#asRead = new WeakSet(blocks.map(({ node }) => node));
    this.#earlier.clear();
    return documentOf(this.#schema, blocks);
  }

  /**
   * Parses only what differs from the markdown so far, with one block on each side. Returns null if that may not give
   * the same as a parse of the whole.
   */
  #readChanged(markdown: string) {
    const old = this.#blocks.map((block) => ({ ...block, source: block.text + block.gap }));
    if (old.length === 0 || !markdown.startsWith(this.#head)) return null;
    let first = 0;
    let start = this.#head.length;
    for (const { source } of old) {
      if (!markdown.startsWith(source, start)) break;
      start += source.length;
      first++;
    }
    const before = old[first - 1];
    if (before) {
      start -= before.source.length;
      first--;
    }
    let last = old.length;
    let end = markdown.trimEnd().length;
    for (; last > first; last--) {
      const { source } = old[last - 1] as (typeof old)[number];
      if (end - source.length < start || !markdown.endsWith(source, end)) break;
      end -= source.length;
    }
    const after = old[last];
    if (after) {
      end += after.source.length;
      last++;
    }

    const { head, blocks } = readMarkdown(this.#schema, markdown.slice(start, after ? end : undefined));
    const [opening] = blocks;
    if (!opening || (before && opening.text !== before.text) || (after && blocks.at(-1)?.text !== after.text))
      return null;
    const rest = old.slice(last);
    const closing = rest.at(-1) ?? blocks.at(-1);
    if (closing && after) closing.gap += markdown.slice(markdown.trimEnd().length);
    return { head: this.#head + head, blocks: [...old.slice(0, first), ...blocks, ...rest] };
  }

  /** Takes over the nodes of `doc`, which says the same as the document read last but consists of other nodes. */
  adopt(doc: PmNode) {
    const own = blocksOf(doc);
    this.#blocks = this.#blocks.map((block, index) => ({ ...block, node: own[index] ?? block.node }));
    this.#asRead = new WeakSet(this.#blocks.map(({ node }) => node));
  }

  write(doc: PmNode): string {
    const blocks = this.#match(blocksOf(doc));
    if (this.#blocks.length === 0) this.#head = '';
    this.#blocks = blocks;
    if (blocks.length === 0) return '';
    return this.#head + blocks.map(({ text, gap }) => text + gap).join('') + this.#tail;
  }

  /** Returns the markdown of a part of the document. The blocks that are whole in it stay as they were written. */
  copy(part: PmNode): string {
    const copied = new KeptMarkdown(this.#schema);
    const whole = new Set(blocksOf(part));
    copied.#blocks = this.#blocks.filter(({ node }) => whole.has(node));
    return copied.write(part);
  }

  /** Returns the document's blocks with their sources. Only those that changed are written anew. */
  #match(now: readonly PmNode[]): readonly SourceBlock[] {
    const old = this.#blocks;
    const places = new Map(old.map(({ node }, place) => [node, place]));
    const alive = new Set(now);
    for (const block of old)
      if (!alive.has(block.node) && this.#asRead.has(block.node)) this.#earlier.set(block.node.textContent, block);
    const matched: SourceBlock[] = [];
    /** Where the last matched block was. */
    let place: number | undefined = -1;
    for (let index = 0; index < now.length; ) {
      const following = place === undefined ? undefined : old[place + 1];
      if (place !== undefined && following && following.node === now[index]) {
        matched.push(following);
        place++;
        index++;
        continue;
      }
      let end = index;
      while (end < now.length && !places.has(now[end] as PmNode)) end++;
      const next = places.get(now[end] as PmNode);
      const rewritten = this.#rewrite(
        matched.pop(),
        goneBeside(old, alive, place, next),
        now.slice(index, end),
        next === undefined ? undefined : old[next],
      );
      matched.push(...rewritten);
      place = next;
      index = end + 1;
    }
    const last = matched.at(-1);
    if (last?.gap) matched[matched.length - 1] = { ...last, gap: '' };
    return matched;
  }

  /** Writes new blocks between `before` and `after`, in place of those that are gone. Returns all, with these two. */
  #rewrite(
    before: SourceBlock | undefined,
    gone: readonly SourceBlock[],
    written: readonly PmNode[],
    after: SourceBlock | undefined,
  ): readonly SourceBlock[] {
    const old = [before, ...gone, after].filter((block) => block !== undefined);
    const source = joinBlocks(old);
    const bullet = bulletOf(source);
    const now = [...(before ? [before.node] : []), ...written, ...(after ? [after.node] : [])];
    const content = writeMarkdown(now, bullet);

    const read = (markdown: string) => {
      const { blocks } = readMarkdown(this.#schema, markdown);
      const nodes = blocks.map(({ node }) => node);
      if (nodes.length !== now.length || writeMarkdown(nodes, bullet) !== content) return null;
      return blocks.map(({ text, gap }, index) => ({
        node: now[index] as PmNode,
        text,
        gap: index < now.length - 1 ? gap : (after?.gap ?? ''),
      }));
    };
    const earlier = written.map((node) => {
      const block = this.#earlier.get(node.textContent);
      return block?.node.eq(node) ? block.text : undefined;
    });
    const inPlace = (textOf: (node: PmNode, index: number) => string) => [
      ...(before ? [{ ...before, gap: '' }] : []),
      ...written.map((node, index) => ({ node, text: textOf(node, index), gap: '' })),
      ...(after ? [after] : []),
    ];
    const anew = (node: PmNode, index: number) => earlier[index] ?? writeMarkdown([node], bullet);

    const candidates = function* () {
      if (written.length > 0 && earlier.every((text) => text !== undefined)) yield joinBlocks(inPlace(anew));
      yield* carryChange(
        source,
        writeMarkdown(
          old.map(({ node }) => node),
          bullet,
        ),
        content,
      );
      yield joinBlocks(inPlace((node, index) => earlier[index] ?? withoutEscapes(anew(node, index))));
      yield joinBlocks(inPlace(anew));
      // Two numbered lists that touch need different signs: "1." and "1)".
      yield joinBlocks(inPlace((node, index) => anew(node, index).replace(/^(\d+)\./gm, '$1)')));
      yield content;
    };
    const isKept = (block: SourceBlock | undefined, now: SourceBlock | undefined) => !block || block.text === now?.text;
    let other: readonly SourceBlock[] | null = null;
    for (const candidate of candidates()) {
      const blocks = read(candidate);
      if (blocks && isKept(before, blocks[0]) && isKept(after, blocks.at(-1))) return blocks;
      other ??= blocks;
    }
    if (other) return other;
    // Markdown can't hold exactly this document. All its words are kept.
    return inPlace(anew).map((block, index, all) => ({ ...block, gap: gapAfter(block, all[index + 1]) }));
  }
}

/** Returns the blocks that were removed at a change, which lies between the kept blocks at `before` and `after`. */
function goneBeside(
  old: readonly SourceBlock[],
  alive: ReadonlySet<PmNode>,
  before: number | undefined,
  after: number | undefined,
): readonly SourceBlock[] {
  const isGone = (place: number) => old[place] !== undefined && !alive.has(old[place].node);
  const start = before === undefined ? old.length : before + 1;
  let end = start;
  while (isGone(end)) end++;
  if (end > start || after === undefined) return old.slice(start, end);
  let first = after;
  while (isGone(first - 1)) first--;
  return old.slice(first, after);
}

/** Returns what separates two blocks: if nothing does yet, a line break between items of a list, else a blank line. */
function gapAfter({ node, gap }: SourceBlock, next: SourceBlock | undefined) {
  if (!next || gap.includes('\n')) return gap;
  return node.type === next.node.type && node.type.name === 'listItem' ? '\n' : '\n\n';
}

const joinBlocks = (blocks: readonly SourceBlock[]) =>
  blocks
    .map((block, index) => (index < blocks.length - 1 ? block.text + gapAfter(block, blocks[index + 1]) : block.text))
    .join('');

const bulletOf = (source: string) => (/^ {0,3}([-*+])[ \t\n]/m.exec(source)?.[1] ?? '-') as Bullet;
