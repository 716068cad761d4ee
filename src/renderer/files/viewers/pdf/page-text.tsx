import { useEffect, useRef } from 'react';
import type { DrawingFrame } from '../../../drawing/drawing-frame';
import type { TextPiece } from '../../../drawing/frame/pdf';
import type { PageDrawer } from './page-drawer';

/** Pieces of text that are added in one step, since the browser needs some time to lay them out. */
const STEP = 200;

interface PageTextProps {
  drawer: PageDrawer;
  pageNumber: number;
}

/** The text of a page at scale 1, for selecting and copying. */
export function PageText({ drawer, pageNumber }: PageTextProps) {
  const frame = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { current: element } = frame;
    if (!element) return;
    const end = new AbortController();
    const { signal } = end;
    const draw = async (frame: DrawingFrame) => {
      const pieces = await frame.ask('readText', pageNumber);
      for (let start = 0; start < pieces.length && !signal.aborted; start += STEP) {
        const block = document.createElement('div');
        block.append(...pieces.slice(start, start + STEP).flatMap(place));
        element.append(block);
        await new Promise(requestAnimationFrame);
      }
    };
    drawer.draw({ element, pageNumber, draw, signal });
    return () => {
      end.abort();
      element.replaceChildren();
    };
  }, [drawer, pageNumber]);
  return <div ref={frame} />;
}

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
