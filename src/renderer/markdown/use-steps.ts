import { type RefObject, useLayoutEffect, useReducer, useRef } from 'react';
import type { SplitText } from './syntax/blocks';

/** How much is drawn at once: somewhat more than a small window shows, in a few milliseconds. */
const STEP_CHARS = 2000;

/** How many characters are drawn from the beginning, and how many from the end. */
interface Extent {
  top: number;
  bottom: number;
}

interface BegunText {
  /** Of a long one only the beginning, as if it were still growing. */
  blocks: readonly string[];
  isDrawn(index: number): boolean;
}

/**
 * Draws a long text in steps, between which the window answers. The first ones fill the window before anything shows.
 * In a transcript that is kept at its end, the reader then sees the end of the text, and the rest comes in above it.
 */
export function useSteps(split: SplitText, container: RefObject<HTMLElement | null>): BegunText {
  const drawn = useRef<Extent & { reader?: 'at the top' | 'at the end' }>({ top: 0, bottom: 0 });
  const [, drawMore] = useReducer((steps: number) => steps + 1, 0);
  const { reader } = drawn.current;
  const top = drawn.current.top + (reader === 'at the end' ? 0 : STEP_CHARS);
  const bottom = drawn.current.bottom + (reader === 'at the end' ? STEP_CHARS : 0);
  const { length } = split.text;

  useLayoutEffect(() => {
    if (top + bottom >= length) {
      drawn.current = { top: length, bottom: 0, reader: 'at the top' };
      return;
    }
    drawn.current = { top, bottom, reader };
    const place = container.current?.getBoundingClientRect();
    if (!reader && place && place.height > 0) {
      if (place.height < innerHeight) return drawMore();
      drawn.current.reader = place.bottom > innerHeight ? 'at the top' : 'at the end';
      if (drawn.current.reader === 'at the end') return drawMore();
    }
    const timer = setTimeout(drawMore);
    return () => clearTimeout(timer);
  });
  return begin(split, { top, bottom });
}

function begin({ text, blocks }: SplitText, { top, bottom }: Extent): BegunText {
  if (top + bottom >= text.length) return { blocks, isDrawn: () => true };
  const begun: string[] = [];
  const drawn = new Set<number>();
  let start = 0;
  for (const [index, block] of blocks.entries()) {
    const end = start + block.length + 1;
    if (start < top || end > text.length - bottom) drawn.add(index);
    const isLong = start < top && end > top + STEP_CHARS && !/^(?:```|~~~)/.test(block);
    const cut = isLong ? block.lastIndexOf('\n', top - start) : -1;
    begun.push(cut > 0 ? block.slice(0, cut) : block);
    start = end;
  }
  return { blocks: begun, isDrawn: (index) => drawn.has(index) };
}
