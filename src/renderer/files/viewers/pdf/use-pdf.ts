import type { PDFDocumentLoadingTask, PDFDocumentProxy } from 'pdfjs-dist';
import { useEffect, useState } from 'react';
import { openPdf } from '../../../components/attachments/open-pdf';
import type { Size } from './page-layout';

type Pdf =
  | { kind: 'loading' }
  /** Pages that are not measured yet have the size of the first one. */
  | { kind: 'ready'; doc: PDFDocumentProxy; sizes: readonly Size[] }
  | { kind: 'error'; isEncrypted: boolean }
  | { kind: 'too long' };

const LOADING: Pdf = { kind: 'loading' };
/** Documents with more pages aren't shown. A few bytes can claim millions, and browsers can't scroll that far. */
const MAX_PAGES = 20_000;
/** The longest side that the format allows. Without a limit, a page could have any number of parts to draw. */
const MAX_SIDE = 14_400;
/** Pages that are measured at a time: each costs a message from the worker. */
const STEP = 50;

/** Opens a document for as long as it is shown. */
export function usePdf(blob: Blob): Pdf {
  const [pdf, setPdf] = useState(LOADING);
  useEffect(() => {
    const end = new AbortController();
    const show = (next: Pdf) => !end.signal.aborted && setPdf(next);
    load(blob, end.signal, show).catch((error: Error) => {
      show({ kind: 'error', isEncrypted: error.name === 'PasswordException' });
    });
    return () => {
      end.abort();
      setPdf(LOADING);
    };
  }, [blob]);
  return pdf;
}

async function load(blob: Blob, signal: AbortSignal, show: (pdf: Pdf) => void) {
  const bytes = new Uint8Array(await blob.arrayBuffer());
  if (signal.aborted) return;
  const opening: PDFDocumentLoadingTask = openPdf(bytes);
  signal.addEventListener('abort', () => void opening.destroy());
  const doc = await opening.promise;
  if (doc.numPages > MAX_PAGES) return show({ kind: 'too long' });
  const first = await sizeOf(doc, 1);
  const sizes: Size[] = Array.from({ length: doc.numPages }, () => first);
  for (let start = 0; start < sizes.length; start += STEP) {
    const guessed = sizes.slice(start, start + STEP);
    // A damaged page gets the size of the first one, so that the others can be read.
    const measured = await Promise.all(
      guessed.map((guess, index) => sizeOf(doc, start + index + 1).catch(() => guess)),
    );
    if (signal.aborted) return;
    sizes.splice(start, STEP, ...measured);
    if (start === 0) show({ kind: 'ready', doc, sizes: [...sizes] });
  }
  // Only once more, when all are measured: the scale of all pages depends on the widest one.
  if (sizes.length > STEP) show({ kind: 'ready', doc, sizes });
}

async function sizeOf(doc: PDFDocumentProxy, pageNumber: number): Promise<Size> {
  const { width, height } = (await doc.getPage(pageNumber)).getViewport({ scale: 1 });
  return { width: Math.min(width, MAX_SIDE), height: Math.min(height, MAX_SIDE) };
}
