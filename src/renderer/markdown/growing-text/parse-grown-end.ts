import { commonHead, commonTail } from '@vorn/client-core/text/common-ends';
import type { List, Nodes, Paragraph, Parent, PhrasingContent, RootContent } from 'mdast';

declare module 'mdast' {
  interface PhrasingContentMap {
    stretch: Stretch;
  }
  interface RootContentMap {
    stretch: Stretch;
  }
}

/**
 * A later part of a long paragraph, parsed and drawn by itself. It begins with a space or a line break. For the parser,
 * an "x" replaces the character before that, so that the part is read as text that goes on and not as the beginning of
 * something.
 */
interface Stretch extends Parent {
  type: 'stretch';
  children: PhrasingContent[];
}

const STRETCH_CHARS = 2000;
/** Matches text that may open something, such as emphasis or a link, that ends further on. */
const OPENING_RE = /`|\\$|\$\$|~~|\*(?=\S)|(?<![\p{L}\p{N}])_(?=\S)|\[(?![^[\]]*\])|\]\([^)]*$|<(?=[a-z/!?])/iu;

/** Parses a piece of the source that begins at `offset`. */
export type Parse = (text: string, offset: number) => RootContent[];

/**
 * Parses a source that has grown at its end. New text can change at most the last two siblings, be they blocks, list
 * items or table rows, so the parse begins with these.
 */
export function parseGrown(children: readonly RootContent[], source: string, parse: Parse): RootContent[] {
  const last = children.at(-1);
  const grown =
    last?.type === 'paragraph' ? parseGrownParagraph(last, source, parse) : parseGrownParts(last, source, parse);
  if (grown) return [...children.slice(0, -1), ...grown];
  const first = lastApart(source, children);
  const start = first > 0 ? startOfLine(source, children[first]) : 0;
  return [...children.slice(0, first), ...parse(source.slice(start), start)];
}

/**
 * Parses a source that was edited somewhere, as when an agent ticks off an item of a list. Only the items around the
 * change are parsed again. Returns null if the result might differ from a parse of the whole.
 */
export function parseEditedList(
  before: { source: string; children: readonly RootContent[] },
  source: string,
  parse: Parse,
): RootContent[] | null {
  const list = before.children.at(-1);
  if (list?.type !== 'list') return null;
  const head = commonHead(before.source, source);
  const tail = commonTail(before.source, source, head);
  const starts = list.children.map((item) => startOfLine(before.source, item));
  // The item before the change is parsed again too, since it may now go on. The item after it must begin as it did.
  const first = starts.findLastIndex((start) => start < head) - 1;
  const next = starts.findIndex((start) => start > before.source.length - tail);
  if (first < 1 || next < 0) return null;
  const shift = source.length - before.source.length;
  const from = starts[first] ?? 0;
  const parsed = parse(source.slice(from, (starts[next + 1] ?? before.source.length) + shift), from);
  const [edited] = parsed;
  const last = edited?.type === 'list' ? edited.children.at(-1) : undefined;
  if (edited?.type !== 'list' || parsed.length > 1 || edited.ordered !== list.ordered) return null;
  if (!last || startOfLine(source, last) !== (starts[next] ?? 0) + shift) return null;
  const after = list.children.slice(next + 1).map((item) => movedBy(shift, item));
  const children = [...list.children.slice(0, first), ...edited.children, ...after];
  return [...before.children.slice(0, -1), { ...list, children }];
}

/** Returns the same node at a later place in its source. */
function movedBy<Moved extends Nodes>(shift: number, node: Moved): Moved {
  if (shift === 0) return node;
  const moved = { ...node };
  const { position } = node;
  if (position) {
    moved.position = { ...position, start: { ...position.start, offset: Number(position.start.offset) + shift } };
  }
  if ('children' in moved)
    moved.children = moved.children.map((child) => movedBy(shift, child)) as typeof moved.children;
  return moved;
}

/** Matches a line that is a list or text, depending on what stands above it. */
const NUMBERED_RE = /^[ \t>*+-]*\d/;

/** Returns the latest child, except for the last one, at which a parse can begin; 0 if none. */
function lastApart(source: string, children: readonly RootContent[]) {
  for (let index = children.length - 2; index > 0; index--) {
    const before = children[index - 1]?.type;
    const isAfterOpen = before === 'code' || (before === 'definition' && children[index]?.type !== 'definition');
    if (!isAfterOpen && !NUMBERED_RE.test(source.slice(startOfLine(source, children[index])))) return index;
  }
  return 0;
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
  const spread = before.type === 'list' && { spread: before.spread || (grown as List).spread };
  return [{ ...before, ...spread, children } as typeof before, ...after];
}

function startOfLine(source: string, node: RootContent | undefined) {
  return source.lastIndexOf('\n', Number(node?.position?.start.offset) - 1) + 1;
}

function parseGrownParagraph(before: Paragraph, source: string, parse: Parse): RootContent[] | null {
  const first = Number(before.position?.start.offset);
  const open = before.children.findLast((child) => child.type === 'stretch');
  const start = Number((open ?? before).position?.start.offset);
  const parseStretch = (from: number, to?: number) => {
    const goesOn = from > first;
    const [paragraph, ...after] = parse(goesOn ? `x${source.slice(from + 1, to)}` : source.slice(from, to), from);
    if (paragraph?.type !== 'paragraph') return null;
    const { children, position } = paragraph;
    if (!goesOn) return { children, after };
    return {
      children: [{ type: 'stretch', children: withoutFirstLetter(children), position } satisfies Stretch],
      after,
    };
  };

  const cut = endOfSettled(source, first);
  const settled = cut > start + STRETCH_CHARS ? parseStretch(start, cut) : null;
  const canCut = settled?.after.length === 0 && settled.children.every(isClosed);
  if (!canCut && !open) return null;
  const end = parseStretch(canCut ? cut - 1 : start);
  if (!end) return null;
  const earlier = open ? before.children.slice(0, -1) : [];
  return [{ ...before, children: [...earlier, ...(canCut ? settled.children : []), ...end.children] }, ...end.after];
}

/**
 * Returns the end of what new text can't change. That is the end of the last line but one, if the last line can't make
 * it a heading or a table's head. In a single line, it is the end of the last word but one.
 */
function endOfSettled(source: string, start: number) {
  const line = source.trimEnd().lastIndexOf('\n');
  if (line > start && !/[^\s|:=-]/.test(source.slice(line))) return 0;
  const settled = source.slice(0, line > start ? line : Math.max(0, source.lastIndexOf(' '))).trimEnd();
  return settled.endsWith('⟧') ? 0 : settled.length; // adjacent citations become one link
}

function withoutFirstLetter([first, ...others]: readonly PhrasingContent[]): PhrasingContent[] {
  if (first?.type !== 'text' || first.value.length === 1) return others;
  return [{ ...first, value: first.value.slice(1) }, ...others];
}

function isClosed(node: PhrasingContent): boolean {
  if (node.type === 'text') return !OPENING_RE.test(node.value);
  return !('children' in node) || node.children.every(isClosed);
}
