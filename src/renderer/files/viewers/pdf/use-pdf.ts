import { useEffect, useState } from 'react';
import { takeFrame } from '../../../drawing/draw-svg';
import type { DrawingFrame } from '../../../drawing/drawing-frame';
import type { Size } from '../../../drawing/frame/paint';

type Pdf =
  | { kind: 'loading' }
  /** Pages that are not measured yet have the size of the first one. */
  | { kind: 'ready'; frame: DrawingFrame; sizes: readonly Size[] }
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
  const sizes: Size[] = [];
  while (sizes.length < count) {
    const request = { first: sizes.length + 1, count: Math.min(STEP, count - sizes.length) };
    sizes.push(...(await frame.ask('measurePages', request)));
    // Only twice: the scale of all pages depends on the widest one.
    if (sizes.length > STEP && sizes.length < count) continue;
    show({
      kind: 'ready',
      frame,
      sizes: Array.from({ length: count }, (_, index) => sizes[index] ?? (sizes[0] as Size)),
    });
  }
}
