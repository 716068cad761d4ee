import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';

interface Drawing {
  element: Element;
  doc: PDFDocumentProxy;
  pageNumber: number;
  draw(page: PDFPageProxy): Promise<void>;
  /** Aborted when the picture isn't needed any more. */
  signal: AbortSignal;
}

const waiting = new Set<Drawing>();
let isDrawing = false;

/**
 * Draws one page after the other, since several at once would freeze the window. Pages in the middle of their pane come
 * first.
 */
export function drawPageInTurn(drawing: Drawing) {
  waiting.add(drawing);
  drawing.signal.addEventListener('abort', () => waiting.delete(drawing));
  if (!isDrawing) void drawAll();
}

async function drawAll() {
  isDrawing = true;
  for (let next = takeNearest(); next; next = takeNearest()) {
    const { signal } = next;
    await Promise.race([drawPage(next), new Promise((end) => signal.addEventListener('abort', end))]);
  }
  isDrawing = false;
}

/** Draws a page. One that can't be drawn stays blank. */
async function drawPage({ doc, pageNumber, draw, signal }: Drawing) {
  try {
    const page = await doc.getPage(pageNumber);
    if (!signal.aborted) await draw(page);
  } catch (error) {
    if (!signal.aborted) console.error('[PdfViewer] page render failed', pageNumber, error);
  }
}

function takeNearest() {
  const [nearest] = [...waiting].sort((a, b) => distance(a.element) - distance(b.element));
  if (nearest) waiting.delete(nearest);
  return nearest;
}

function distance(element: Element) {
  if (!element.checkVisibility()) return Number.POSITIVE_INFINITY; // in a hidden tab, which has no layout
  const box = element.getBoundingClientRect();
  const pane = element.closest('[data-pdf-scroller]')?.getBoundingClientRect() ?? box;
  return Math.hypot(box.x + box.width / 2 - pane.x - pane.width / 2, box.y + box.height / 2 - pane.y - pane.height / 2);
}
