import { IMAGE_MAX_UPLOAD_BYTES } from '@vorn/gateway-api/image-limits';
import { isHeic, isImageMime, isSvg } from '@vorn/gateway-api/mime-types';
import { svgToPng } from '../../drawing/draw-svg';
import { encodeImage } from './encode-image';

/** The browser keeps no larger picture, and takes seconds to decode it for each part of the window. */
const MAX_PIXELS = 2 ** 26;

/** Photos are prepared one after the other, since large ones take much memory. */
let last: Promise<unknown> = Promise.resolve();

/** Returns the image as a message carries it, a JPEG or PNG of limited size, or null when it is still too large. */
export async function processImageForUpload(image: Blob, signal?: AbortSignal): Promise<Blob | null> {
  const prepared = await (isSvg(image.type) ? svgToPng(image) : convertInTurn(image, signal));
  return prepared.size > IMAGE_MAX_UPLOAD_BYTES ? null : prepared;
}

/** Returns what to show of a picture that would freeze the window: a smaller copy, or nothing that can be drawn. */
export async function reduceHuge(file: Blob, signal?: AbortSignal): Promise<Blob | undefined> {
  if (!isImageMime(file.type)) return;
  const image = new Image();
  image.src = URL.createObjectURL(file);
  await new Promise((resolve) => Object.assign(image, { onload: resolve, onerror: resolve })); // reads only its size
  URL.revokeObjectURL(image.src);
  if (image.naturalWidth * image.naturalHeight > MAX_PIXELS) return convertInTurn(file, signal).catch(() => new Blob());
}

function convertInTurn(image: Blob, signal?: AbortSignal): Promise<Blob> {
  const next = last.then(() => {
    signal?.throwIfAborted();
    return convert(image, signal);
  });
  last = next.catch(() => {});
  return next;
}

function convert(image: Blob, signal?: AbortSignal): Promise<Blob> {
  if (isHeic(image.type)) return transcodeHeic(image);
  const type = image.type === 'image/jpeg' ? 'image/jpeg' : 'image/png';
  return encodeImage({ source: image, type, size: 'message' }, signal);
}

async function transcodeHeic(image: Blob): Promise<Blob> {
  const result = await desktopBridge.transcodeHeic(new Uint8Array(await image.arrayBuffer()));
  if (!result.ok) throw new Error(result.reason);
  return new Blob([result.bytes], { type: result.mimeType });
}
