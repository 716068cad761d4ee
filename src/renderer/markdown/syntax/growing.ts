import type { Paragraph, Parent, PhrasingContent, RootContent } from 'mdast';
import { lastGap } from './blocks';

declare module 'mdast' {
  interface PhrasingContentMap {
    stretch: Stretch;
  }
  interface RootContentMap {
    stretch: Stretch;
  }
}

/** Part of a long paragraph that is parsed and drawn by itself. All but the first begin with a space or a line break. */
interface Stretch extends Parent {
  type: 'stretch';
  children: PhrasingContent[];
  start: number;
}

const STRETCH_CHARS = 2000;
/** In text: what may be the beginning of something that ends further on. */
const OPENING_RE = /`|\\$|\$\$|~~|\*(?=\S)|(?<![\p{L}\p{N}])_(?=\S)|\[(?![^[\]]*\])|<(?=[a-z/!?])/iu;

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

function parseGrownParagraph(before: Paragraph, source: string, parse: Parse): RootContent[] | null {
  const stretches = stretchesOf(before);
  const { start } = stretches.pop() as Stretch;
  const parseStretch = (from: number, to?: number) => {
    const goesOn = stretches.length > 0 || from > start;
    // After a letter, it reads as text that goes on.
    const [paragraph, ...after] = goesOn
      ? parse(`x${source.slice(from, to)}`, from - 1)
      : parse(source.slice(from, to), from);
    if (paragraph?.type !== 'paragraph') return null;
    const children = goesOn ? withoutFirstLetter(paragraph.children) : paragraph.children;
    return { stretch: { type: 'stretch', children, start: from } satisfies Stretch, after };
  };

  const settled = source.slice(start, -STRETCH_CHARS);
  const cut = start + settled.slice(0, Math.max(0, lastGap(settled))).trimEnd().length;
  const done = cut > start + STRETCH_CHARS ? parseStretch(start, cut) : null;
  const isCut = done?.after.length === 0 && isClosed(done.stretch);
  if (!isCut && stretches.length === 0) return null;
  const last = parseStretch(isCut ? cut : start);
  if (!last) return null;
  return [{ ...before, children: [...stretches, ...(isCut ? [done.stretch] : []), last.stretch] }, ...last.after];
}

function stretchesOf({ children, position }: Paragraph): Stretch[] {
  const stretches = children.filter((child) => child.type === 'stretch');
  return stretches.length > 0 ? stretches : [{ type: 'stretch', children, start: Number(position?.start.offset) }];
}

function withoutFirstLetter([first, ...others]: readonly PhrasingContent[]): PhrasingContent[] {
  if (first?.type !== 'text' || first.value.length === 1) return others;
  return [{ ...first, value: first.value.slice(1) }, ...others];
}

const isClosed = ({ children }: Stretch) =>
  children.every((child) => child.type !== 'text' || !OPENING_RE.test(child.value));
