import type { Paragraph, Parent, PhrasingContent, RootContent } from 'mdast';

declare module 'mdast' {
  interface PhrasingContentMap {
    stretch: Stretch;
  }
  interface RootContentMap {
    stretch: Stretch;
  }
}

/**
 * A later part of a long paragraph, parsed and drawn by itself. It begins with a space or a line break. To the parser, a
 * letter stands before it, in place of the last one of what came before: so it reads as text that goes on.
 */
interface Stretch extends Parent {
  type: 'stretch';
  children: PhrasingContent[];
}

const STRETCH_CHARS = 2000;
/** In text: what may be the beginning of something that ends further on. */
const OPENING_RE = /`|\\$|\$\$|~~|\*(?=\S)|(?<![\p{L}\p{N}])_(?=\S)|\[(?![^[\]]*\])|\]\([^)]*$|<(?=[a-z/!?])/iu;

/** What the text holds, which stands at that place in the source. */
export type Parse = (text: string, offset: number) => RootContent[];

/** What follows can change the last two parts at most, be they items, rows or what stands side by side. */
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
 * The last but one or an earlier child, with which a parse can begin; or 0. What follows something else may read otherwise
 * by itself: to the parser, "2. x" begins no list there.
 */
function lastApart(source: string, children: readonly RootContent[]) {
  for (let index = children.length - 2; index > 0; index--) {
    const start = startOfLine(source, children[index]);
    const lineBefore = source.slice(source.lastIndexOf('\n', start - 2) + 1, start);
    const isAfterBlank = /^[\s>]*$/.test(lineBefore);
    if (isAfterBlank && !['code', 'definition'].includes(children[index - 1]?.type ?? '')) return index;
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
  return [{ ...before, children } as typeof before, ...after];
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
 * Between the last two lines, once the later one can't make the earlier one a heading or the head of a table; or between
 * words, if there is but one line.
 */
function endOfSettled(source: string, start: number) {
  const line = source.trimEnd().lastIndexOf('\n');
  if (line > start && !/[^\s|:=-]/.test(source.slice(line))) return 0;
  const settled = source.slice(0, line > start ? line : Math.max(0, source.lastIndexOf(' '))).trimEnd();
  return settled.endsWith('⟧') ? 0 : settled.length; // citations side by side are one
}

function withoutFirstLetter([first, ...others]: readonly PhrasingContent[]): PhrasingContent[] {
  if (first?.type !== 'text' || first.value.length === 1) return others;
  return [{ ...first, value: first.value.slice(1) }, ...others];
}

function isClosed(node: PhrasingContent): boolean {
  if (node.type === 'text') return !OPENING_RE.test(node.value);
  return !('children' in node) || node.children.every(isClosed);
}
