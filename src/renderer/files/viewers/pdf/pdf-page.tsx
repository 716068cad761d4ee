import { type PDFDocumentProxy, type RenderTask, TextLayer } from 'pdfjs-dist';
import { type CSSProperties, memo, useEffect, useRef } from 'react';
import './pdf-page.css';

/** A larger picture would take more than 128 MB. */
const MAX_PIXELS = 2 ** 25;
/** A page that shows is drawn anew once its size has rested for so long; until then, its picture is stretched. */
const REST_MS = 100;

interface PdfPageProps {
  doc: PDFDocumentProxy;
  /** From 1. */
  pageNumber: number;
  /** In the window. */
  width: number;
  height: number;
  scale: number;
}

/** The picture of a page, and over it the page's text, which can't be seen but selected. */
export const PdfPage = memo(function PdfPage({ doc, pageNumber, width, height, scale }: PdfPageProps) {
  const picture = useRef<HTMLDivElement>(null);
  const text = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const { current: frame } = picture;
    if (!frame) return;
    let isWanted = true;
    let drawing: RenderTask | undefined;
    const draw = async () => {
      const page = await doc.getPage(pageNumber);
      if (!isWanted) return;
      const ratio = Math.min(devicePixelRatio, Math.sqrt(MAX_PIXELS / (width * height)));
      const canvas = document.createElement('canvas');
      canvas.width = Math.floor(width * ratio);
      canvas.height = Math.floor(height * ratio);
      canvas.role = 'img';
      canvas.ariaLabel = `Page ${pageNumber}`;
      drawing = page.render({ canvas, viewport: page.getViewport({ scale: scale * ratio }) });
      await drawing.promise;
      if (isWanted) replacePicture(frame, canvas);
    };
    const start = () => draw().catch((error) => isWanted && reportFailure(pageNumber, error));
    const timer = setTimeout(start, frame.firstChild ? REST_MS : 0);
    return () => {
      isWanted = false;
      clearTimeout(timer);
      drawing?.cancel();
    };
  }, [doc, pageNumber, width, height, scale]);

  useEffect(() => {
    const { current: frame } = picture;
    const { current: container } = text;
    if (!frame || !container) return;
    let isWanted = true;
    let layer: TextLayer | undefined;
    const write = async () => {
      const page = await doc.getPage(pageNumber);
      if (!isWanted) return;
      layer = new TextLayer({
        textContentSource: page.streamTextContent(),
        container,
        viewport: page.getViewport({ scale: 1 }), // styles make it as large as the page
      });
      await layer.render();
    };
    write().catch((error) => isWanted && reportFailure(pageNumber, error));
    return () => {
      isWanted = false;
      layer?.cancel();
      container.replaceChildren();
      replacePicture(frame);
    };
  }, [doc, pageNumber]);

  return (
    <div
      className="shadow-raised relative shrink-0 bg-white"
      style={{ width, height, '--total-scale-factor': scale } as CSSProperties}
    >
      <div ref={picture} className="size-full *:block *:size-full" />
      <div ref={text} className="pdf-text" />
    </div>
  );
});

/** Lets the memory of the old picture go at once. */
function replacePicture(frame: HTMLElement, ...next: HTMLCanvasElement[]) {
  const { firstChild: old } = frame;
  frame.replaceChildren(...next);
  if (old instanceof HTMLCanvasElement) old.width = old.height = 0;
}

const reportFailure = (pageNumber: number, error: unknown) =>
  console.error('[PdfViewer] page render failed', pageNumber, error);
