import { type PDFDocumentProxy, type PDFPageProxy, TextLayer } from 'pdfjs-dist';
import { useEffect, useRef } from 'react';
import { drawPageInTurn } from './draw-page-in-turn';

/** The text of a page, for selecting and copying. Styles make it as large as the page. */
export function PageText({ doc, pageNumber }: { doc: PDFDocumentProxy; pageNumber: number }) {
  const frame = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { current: element } = frame;
    if (!element) return;
    const end = new AbortController();
    const { signal } = end;
    const draw = async (page: PDFPageProxy) => {
      // Built outside of the page: inside, the browser would compute styles again for each piece of text.
      const container = document.createElement('div');
      container.className = 'pdf-text';
      const viewport = page.getViewport({ scale: 1 });
      const layer = new TextLayer({ textContentSource: page.streamTextContent(), container, viewport });
      signal.addEventListener('abort', () => layer.cancel());
      await layer.render();
      if (!signal.aborted) element.replaceChildren(container);
    };
    drawPageInTurn({ element, doc, pageNumber, draw, signal });
    return () => {
      end.abort();
      element.replaceChildren();
    };
  }, [doc, pageNumber]);
  return <div ref={frame} className="absolute inset-0" />;
}
