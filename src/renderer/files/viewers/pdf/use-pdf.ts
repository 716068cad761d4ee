import { useEffect, useState } from 'react';
import { takeFrame } from '../../../drawing/draw-svg';
import type { DrawingFrame } from '../../../drawing/drawing-frame';
import type { Size } from '../../../drawing/frame/pdf';
import { PageDrawer } from './page-drawer';

type Pdf =
  | { kind: 'loading' }
  /** Pages that are not measured yet have the size of the first one. */
  | { kind: 'ready'; drawer: PageDrawer; sizes: readonly Size[] }
  | { kind: 'error'; isEncrypted: boolean }
  | { kind: 'undrawable' };

const LOADING: Pdf = { kind: 'loading' };
/** More pages of usual size would be higher than browsers can scroll. A few bytes can claim millions. */
const MAX_PAGES = 40_000;
/** Pages that are measured at a time. */
const STEP = 50;

/** Opens a document for as long as it is shown. */
export function usePdf(blob: Blob): Pdf {
  const [pdf, setPdf] = useState(LOADING);
  useEffect(() => {
    const frame = takeFrame();
    frame.onStuck = () => setPdf({ kind: 'undrawable' });
    const show = (next: Pdf) => !frame.hasEnded && setPdf(next);
    load(blob, frame, show).catch((error: Error) => {
      show({ kind: 'error', isEncrypted: error.name === 'PasswordException' });
    });
    return () => {
      frame.end();
      setPdf(LOADING);
    };
  }, [blob]);
  return pdf;
}

async function load(blob: Blob, frame: DrawingFrame, show: (pdf: Pdf) => void) {
  const count = await frame.ask('openPdf', blob);
  if (count > MAX_PAGES) return show({ kind: 'undrawable' });
  const drawer = new PageDrawer(frame);
  let sizes: Size[] = [];
  for (let start = 0; start < count; start += STEP) {
    const measured = await frame.ask('measurePages', { first: start + 1, count: Math.min(STEP, count - start) });
    const [first] = measured;
    if (start === 0) {
      if (!first) throw new Error('The first page is damaged.');
      sizes = Array.from({ length: count }, () => first);
    }
    // A damaged page keeps the size of the first one, so that the others can be read.
    for (const [index, size] of measured.entries()) if (size) sizes[start + index] = size;
    if (start === 0) show({ kind: 'ready', drawer, sizes: [...sizes] });
  }
  // Only once more, when all are measured: the scale of all pages depends on the widest one.
  if (count > STEP) show({ kind: 'ready', drawer, sizes });
}
