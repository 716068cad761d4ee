import { type RefObject, useLayoutEffect, useReducer, useRef } from 'react';
import { flushSync } from 'react-dom';
import { drawInTurn } from '../../components/ui/draw-in-turn';
import type { SplitText } from './split-into-blocks';

/** About as much as a small window shows. */
const STEP_CHARS = 1000;
/** How long the window may take to be filled. Some texts draw hardly anything. */
const FILLING_MS = 100;
/** Longer blocks are drawn in parts, as if they were still being written, and longer lines are cut between words. */
const LONG_CHARS = 2000;

/**
 * Blocks that are never cut: code, which draws itself in steps, formulas, of which each part would be typeset anew, and
 * definitions, without which links would show as text.
 */
const WHOLE_RE = /^(?:```|~~~|\$\$|\[[^\]]+\]:)/;

/** How many characters are drawn from the beginning, and how many from the end. */
interface Extent {
  top: number;
  bottom: number;
}

interface Progress extends Extent {
  reader?: 'at the top' | 'at the end';
}

interface BegunText {
  blocks: readonly string[];
  isDrawn(index: number): boolean;
}

/**
 * Draws a long text in steps, between which the window can react. The first steps fill the window before it paints. A
 * reader who then sees the end of the text, as in a transcript scrolled to its end, gets the rest above it.
 */
export function useSteps(split: SplitText, container: RefObject<HTMLElement | null>): BegunText {
  const progress = useRef<Progress>({ top: 0, bottom: 0 });
  const [, drawMore] = useReducer((steps: number) => steps + 1, 0);
  const { reader } = progress.current;
  const top = progress.current.top + (reader === 'at the end' ? 0 : STEP_CHARS);
  const bottom = progress.current.bottom + (reader === 'at the end' ? STEP_CHARS : 0);
  const { length } = split.text;

  useLayoutEffect(() => {
    if (top + bottom >= length) {
      progress.current = { top: length, bottom: 0, reader: 'at the top' };
      return;
    }
    progress.current = { top, bottom, reader };
    const cancel = drawInTurn(drawMore);
    // The observer reports before the window paints, but not while `content-visibility` skips a text that is out of
    // view.
    const observer = new ResizeObserver(() => container.current && fillWindow(container.current));
    if (!reader && container.current) observer.observe(container.current);
    return () => {
      cancel();
      observer.disconnect();
    };
  });

  function fillWindow(element: HTMLElement) {
    progress.current.reader = 'at the top';
    const end = performance.now() + FILLING_MS;
    while (progress.current.top < length && element.offsetHeight < innerHeight) {
      if (performance.now() > end) return;
      flushSync(drawMore);
    }
    if (progress.current.top >= length || element.getBoundingClientRect().bottom > innerHeight) return;
    progress.current.reader = 'at the end';
    flushSync(drawMore);
  }

  return begin(split, { top, bottom });
}

function begin({ text, blocks }: SplitText, { top, bottom }: Extent): BegunText {
  if (top + bottom >= text.length) return { blocks, isDrawn: () => true };
  const drawn = new Set<number>();
  let end = 0;
  const begun = blocks.map((block, index) => {
    const start = end;
    end += block.length;
    const chars = Math.max(0, top - start) + Math.max(0, end - (text.length - bottom));
    if (chars === 0) return block;
    drawn.add(index);
    return block.length > chars + LONG_CHARS && !WHOLE_RE.test(block) ? beginningOf(block, chars) : block;
  });
  return { blocks: begun, isDrawn: (index) => drawn.has(index) };
}

/** Cuts a text between two lines, or words if the line is long itself, but not within a large formula. */
function beginningOf(text: string, length: number) {
  const gaps = ['\n', ' '].map((gap) => text.lastIndexOf(gap, length));
  const end = gaps.find((gap) => gap > 0 && length - gap < LONG_CHARS) ?? length;
  return text.slice(0, end).replace(/\$\$\\\[(?:(?!\$\$).)*$/, '');
}
