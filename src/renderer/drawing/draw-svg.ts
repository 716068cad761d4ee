import { DrawingFrame } from './drawing-frame';
import type { Part } from './frame/svg';
import { keepOutsideSvg } from './originals';

/** Each draws one SVG at a time, so that only the one that takes too long is given up. */
const MAX_FRAMES = 4;
/** Until what a frame was taken for has been drawn. */
const REFILL_MS = 2000;

let free = MAX_FRAMES;
const idle: DrawingFrame[] = [];
const waiting: (() => void)[] = [];

/** Returns a harmless SVG that looks the same. Rejects if the drawing is damaged, or takes too long. */
export const drawSvg = (svg: Blob, part?: Part) => inFrame((frame) => frame.ask('drawSvg', { svg, part }));

export const svgToPng = (svg: Blob) => inFrame((frame) => frame.ask('svgToPng', svg));

/** Draws in a frame that is free, or will be. */
export async function inFrame<Result>(draw: (frame: DrawingFrame) => Promise<Result>): Promise<Result> {
  if (free > 0) free--;
  else await new Promise<void>((resolve) => waiting.push(resolve));
  const frame = idle.pop() ?? new DrawingFrame();
  try {
    return await draw(frame);
  } finally {
    if (idle.length > 0) frame.end();
    else if (!frame.hasEnded) idle.push(frame); // it has the next drawing at once
    const next = waiting.shift();
    if (next) next();
    else free++;
  }
}

/** Returns a frame that the caller must end, and keeps another at hand. */
export function takeFrame(): DrawingFrame {
  const frame = idle.pop() ?? new DrawingFrame();
  setTimeout(() => idle.length > 0 || idle.push(new DrawingFrame()), REFILL_MS);
  return frame;
}

/** Returns what views show of a file in place of its bytes: of an SVG, a harmless one, or nothing that can be drawn. */
export async function pictureOf(file: Blob): Promise<Blob | undefined> {
  if (!file.type.includes('svg')) return;
  return drawSvg(file).catch((error) => {
    console.warn('[drawing] an SVG was not drawn:', error);
    return new Blob();
  });
}

/** Whether the address contains an SVG itself. The page shows only its picture. */
export const isInlineSvg = (address: string) => /^\s*data:[^,]*svg/i.test(address.replace(/[\t\r\n]/g, ''));

export async function drawInlineSvg(address: string): Promise<string | null> {
  const picture = await pictureOf(await (await fetch(address)).blob());
  return picture?.size ? URL.createObjectURL(picture) : null; // it is empty if it could not be drawn
}

/** Draws the SVGs that the page loads from other sites. Without this, it would show none of them. */
export function drawOutsideSvgs() {
  desktopBridge.onDrawSvg(({ id, url, svg }) => {
    const file = new Blob([svg], { type: 'image/svg+xml' });
    keepOutsideSvg(url, file);
    drawSvg(file)
      .then(async (drawn) => desktopBridge.svgDrawn(id, new Uint8Array(await drawn.arrayBuffer())))
      .catch((error) => {
        console.warn('[drawing] an SVG of another site was not drawn:', error);
        desktopBridge.svgDrawn(id, null);
      });
  });
}
