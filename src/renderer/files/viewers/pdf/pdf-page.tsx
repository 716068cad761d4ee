import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type CSSProperties, memo, useEffect } from 'react';
import { PageDetail, PagePicture } from './page-picture';
import { PageText } from './page-text';

/** A page with more pixels is drawn in parts, since drawing it at once would freeze the window. */
const MAX_PIXELS = 1_000_000;
const PART_SIDE = 640;
/** The pixels of a coarse picture of the whole page, which shows until the parts are drawn. */
const PREVIEW_PIXELS = 250_000;

interface PdfPageProps {
  doc: PDFDocumentProxy;
  /** From 1. */
  pageNumber: number;
  /** In pixels of the window. */
  width: number;
  height: number;
  scale: number;
}

/** The picture of a page, and over it the page's text, which is invisible but can be selected. */
export const PdfPage = memo(function PdfPage({ doc, pageNumber, width, height, scale }: PdfPageProps) {
  useEffect(() => {
    const page = doc.getPage(pageNumber);
    // Frees what was read to draw the page. Errors are reported where it is drawn.
    return () => void page.then((page) => page.cleanup()).catch(() => {});
  }, [doc, pageNumber]);

  const isLarge = width * height * devicePixelRatio ** 2 > MAX_PIXELS;
  const ratio = isLarge ? Math.sqrt(PREVIEW_PIXELS / (width * height)) : devicePixelRatio;
  const parts = isLarge ? cut(width, height, Math.floor(PART_SIDE / devicePixelRatio)) : [];
  const page = { doc, pageNumber, scale };
  return (
    <div
      role="img"
      aria-label={`Page ${pageNumber}`}
      className="shadow-raised relative shrink-0 overflow-clip bg-white"
      style={{ width, height, '--total-scale-factor': scale } as CSSProperties}
    >
      <PagePicture {...page} x={0} y={0} width={width} height={height} ratio={ratio} />
      {parts.map((part) => (
        <PageDetail key={`${scale} ${part.x} ${part.y}`} {...page} {...part} ratio={devicePixelRatio} />
      ))}
      <PageText doc={doc} pageNumber={pageNumber} />
    </div>
  );
});

/** Cuts a large page into parts that are at most `side` wide and high. */
function cut(width: number, height: number, side: number) {
  const parts = [];
  for (let y = 0; y < height; y += side) {
    for (let x = 0; x < width; x += side) {
      parts.push({ x, y, width: Math.min(side, width - x), height: Math.min(side, height - y) });
    }
  }
  return parts;
}
