import type { EditedLine } from '../../code/edited-lines';
import { GAP_PX } from '../../code/folded-lines';
import type { FindableLine } from '../../components/ui/find-in-page/findable-lines';
import type { DiffSlice, SegmentSlice } from './live-layout';

/** In pixels. */
interface NearPart {
  top: number;
  bottom: number;
  lineHeight: number;
}

interface DrawnSlice {
  slice: DiffSlice;
  /** The space between this slice and the last drawn one above, in pixels. */
  above: number;
  /** Which lines of the slice are near the view. */
  from: number;
  to: number;
}

const heightOf = (slice: DiffSlice, lineHeight: number) =>
  slice.kind === 'gap' ? GAP_PX : slice.lineCount * lineHeight;

/** Returns which slices are drawn, and the height of what follows them. The segment with the caret is always drawn. */
export function drawnSlices(
  slices: readonly DiffSlice[],
  { top, bottom, lineHeight }: NearPart,
  caretSegment: SegmentSlice | undefined,
) {
  const drawn: DrawnSlice[] = [];
  let [place, end] = [0, 0];
  for (const slice of slices) {
    const start = place;
    place += heightOf(slice, lineHeight);
    const isNear = place > top && start < bottom;
    if (!isNear && slice !== caretSegment) continue;
    const count = slice.kind === 'gap' ? 0 : slice.lineCount;
    const lineNear = (offset: number) => Math.min(Math.max(Math.floor((offset - start) / lineHeight), 0), count);
    drawn.push({ slice, above: start - end, from: lineNear(top), to: lineNear(bottom) });
    end = place;
  }
  return { drawn, below: place - end };
}

/** Returns the lines of both texts that a diff shows, drawn or not. */
export function shownLines(
  slices: readonly DiffSlice[],
  newLines: readonly EditedLine[],
  headLines: readonly EditedLine[],
  lineHeight: number,
): FindableLine[] {
  let place = 0;
  return slices.flatMap((slice) => {
    const start = place;
    place += heightOf(slice, lineHeight);
    if (slice.kind === 'gap') return [];
    const { firstLine, lineCount } = slice;
    return (slice.kind === 'segment' ? newLines : headLines)
      .slice(firstLine, firstLine + lineCount)
      .map(({ id, text }, index) => ({ id, text, top: start + index * lineHeight }));
  });
}

/** Returns how far below the top of the diff a line stands. */
export function topOf(line: number, slices: readonly DiffSlice[], lineHeight: number): number {
  let top = 0;
  for (const slice of slices) {
    if (slice.kind === 'segment' && line < slice.firstLine + slice.lineCount)
      return top + Math.max(line - slice.firstLine, 0) * lineHeight;
    top += heightOf(slice, lineHeight);
  }
  return top;
}
