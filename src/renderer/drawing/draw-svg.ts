/// <reference lib="esnext.typedarrays" />
import { keepLatest } from '@vorn/gateway-api/keep-latest';
import { DrawingFrame } from './drawing-frame';
import type { View } from './frame/paint';
import { originals } from './originals';

/** Each draws one SVG at a time, so that only the one that takes too long is given up. */
const MAX_FRAMES = 4;
/** Until what a frame was taken for has been drawn. */
const REFILL_MS = 2000;
/** More than files that are open. */
const MAX_ORIGINALS = 1000;

let free = MAX_FRAMES;
const idle: DrawingFrame[] = [];
const waiting: (() => void)[] = [];

/** Returns a harmless SVG that looks the same. Rejects if the drawing is damaged, or takes too long. */
export const drawSvg = (svg: Blob, view?: View) => inFrame((frame) => frame.ask('drawSvg', { svg, view }));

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

/** Returns the address of a picture of an SVG that another address contains. */
export const drawInlineSvg = async (address: string) =>
  URL.createObjectURL(await drawSvg(await (await fetch(address)).blob()));

/**
 * The shell calls this for each SVG that an image of the page loads from elsewhere, and lets the page have what it
 * returns. Both are in base64.
 */
export async function drawOutsideSvg(address: string, svg: string) {
  const file = new Blob([Uint8Array.fromBase64(svg)], { type: 'image/svg+xml' });
  keepLatest(originals, address, file, MAX_ORIGINALS); // nothing tells when the page needs it no longer
  return (await (await pictureOf(file))?.bytes())?.toBase64();
}
