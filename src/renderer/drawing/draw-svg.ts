import { DrawingFrame } from './drawing-frame';

let frame: DrawingFrame | null = null;
/** Drawings take turns, so that only the one that takes too long is given up. */
let last: Promise<unknown> = Promise.resolve();

/** Returns a harmless SVG that looks the same. Rejects if the drawing is damaged, or takes too long. */
export function drawSvg(svg: Blob): Promise<Blob> {
  const next = last.then(() => {
    if (!frame || frame.hasEnded) frame = new DrawingFrame();
    return frame.ask('drawSvg', svg);
  });
  last = next.catch(() => {});
  return next;
}

/** Draws the SVGs that the page loads from other sites. Without this, it would show none of them. */
export function drawOutsideSvgs() {
  desktopBridge.onDrawSvg(({ id, svg }) => {
    drawSvg(new Blob([svg], { type: 'image/svg+xml' }))
      .then(async (drawn) => desktopBridge.svgDrawn(id, new Uint8Array(await drawn.arrayBuffer())))
      .catch((error) => {
        console.warn('[drawing] an SVG of another site was not drawn:', error);
        desktopBridge.svgDrawn(id, null);
      });
  });
}
