import { useEffect, useRef } from 'react';
import type { DrawingFrame } from '../../../drawing/drawing-frame';
import type { TextPiece } from '../../../drawing/frame/pdf';

/** Pieces of text that are added in one step, since the browser needs some time to lay them out. */
const STEP = 200;
/** Pages that people only scroll past aren't read. */
const REST_MS = 100;

interface PageTextProps {
  frame: DrawingFrame;
  pageNumber: number;
}

/** The text of a page at scale 1, for selecting and copying. */
export function PageText({ frame, pageNumber }: PageTextProps) {
  const ref = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { current: element } = ref;
    const end = new AbortController();
    const { signal } = end;
    const read = async () => {
      const pieces = await frame.ask('readText', pageNumber, signal);
      for (let start = 0; start < pieces.length && !signal.aborted; start += STEP) {
        const block = document.createElement('div');
        block.append(...pieces.slice(start, start + STEP).flatMap(place));
        element?.append(block);
        await new Promise(requestAnimationFrame);
      }
    };
    const timer = setTimeout(() => read().catch(reportFailure(signal, pageNumber)), REST_MS);
    return () => {
      clearTimeout(timer);
      end.abort();
      element?.replaceChildren();
    };
  }, [frame, pageNumber]);
  return <div ref={ref} />;
}

/** Reports why something of a page stays blank, unless nobody waits for it. */
export const reportFailure = (signal: AbortSignal, pageNumber: number) => (error: unknown) => {
  if (!signal.aborted) console.error('[PdfViewer] page render failed', pageNumber, error);
  return null;
};

function place({ text, direction, font, size, left, top, angle, spacing, isLineEnd }: TextPiece) {
  const piece = Object.assign(document.createElement('span'), { textContent: text, dir: direction });
  Object.assign(piece.style, {
    fontFamily: font,
    fontSize: `${size}px`,
    left: `${left}px`,
    top: `${top}px`,
    letterSpacing: `${spacing}px`,
    rotate: angle ? `${angle}rad` : '', // each piece that is turned costs the browser much more
  });
  return isLineEnd ? [piece, document.createElement('br')] : [piece];
}
