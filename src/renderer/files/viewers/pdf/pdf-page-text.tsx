import { useEffect, useRef } from 'react';
import type { DrawingFrame } from '../../../drawing/drawing-frame';
import type { TextPiece } from '../../../drawing/frame/pdf';

/** Pieces of text that are added in one step, since the browser needs some time to lay them out. */
const STEP = 200;
/** Pages that people only scroll past aren't read. */
const REST_MS = 100;

/** The share of all selectable text that each page on show takes, by its number. */
export type TextShares = ReadonlyMap<number, number>;

interface PageTextProps {
  frame: DrawingFrame;
  pageNumber: number;
  onChange(change: (shares: TextShares) => TextShares): void;
}

/** The text of a page at scale 1, for selecting and copying. */
export function PageText({ frame, pageNumber, onChange }: PageTextProps) {
  const ref = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { current: element } = ref;
    const end = new AbortController();
    const { signal } = end;
    const read = async () => {
      const text = await frame.ask('readText', pageNumber, signal).catch(reportFailure(signal, pageNumber));
      if (signal.aborted) return;
      const { pieces, share } = text ?? { pieces: [], share: 0 };
      onChange((shares) => new Map(shares).set(pageNumber, share));
      for (let start = 0; start < pieces.length && !signal.aborted; start += STEP) {
        const block = document.createElement('div');
        block.append(...pieces.slice(start, start + STEP).flatMap(place));
        element?.append(block);
        await new Promise(requestAnimationFrame);
      }
    };
    const timer = setTimeout(read, REST_MS);
    return () => {
      clearTimeout(timer);
      end.abort();
      element?.replaceChildren();
      onChange((shares) => new Map([...shares].filter(([page]) => page !== pageNumber)));
    };
  }, [frame, pageNumber, onChange]);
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
