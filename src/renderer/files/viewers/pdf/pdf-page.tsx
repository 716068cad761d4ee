import './pdf-page.css';
import { type ReactNode, useCallback, useRef } from 'react';
import type { DrawingFrame } from '../../../drawing/drawing-frame';
import type { View } from '../../../drawing/frame/paint';
import { useSharpPicture } from '../../../drawing/use-sharp-picture';
import type { Page } from './page-layout';
import { reportFailure } from './pdf-page-text';

interface PdfPageProps {
  /** Has the document open. */
  frame: DrawingFrame;
  page: Page;
  scale: number;
  /** The page's text. */
  children: ReactNode;
}

/** The picture of a page, and over it the page's text, which is invisible but can be selected. */
export function PdfPage({ frame, page: { pageNumber, width, height }, scale, children }: PdfPageProps) {
  const place = useRef<HTMLDivElement>(null);
  const draw = useCallback(
    (view: View, signal: AbortSignal) =>
      frame.ask('drawPage', { pageNumber, view }, signal).catch(reportFailure(signal, pageNumber)),
    [frame, pageNumber],
  );
  const picture = useSharpPicture(place, draw);
  return (
    <div
      ref={place}
      role="img"
      aria-label={`Page ${pageNumber}`}
      className="shadow-raised relative shrink-0 overflow-clip bg-white"
      style={{ width, height }}
    >
      {picture && <img src={picture} alt="" className="absolute size-full" />}
      <div className="pdf-text" style={{ width: width / scale, height: height / scale, transform: `scale(${scale})` }}>
        {children}
      </div>
    </div>
  );
}
