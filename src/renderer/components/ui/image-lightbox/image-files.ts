/*
 * Takes a shown image out of the app, either as a PNG on the clipboard or as a saved file. Both
 * ways start from the blob that `originalOf` yields for the address. A download saves that blob as
 * it is, while a copy sends anything but a PNG through an image element and a canvas.
 */
import { IMAGE_MAX_DIMENSION } from '@vorn/gateway-api/image-limits';
import { drawSvg } from '../../../drawing/draw-svg';
import { originalOf, originals } from '../../../drawing/originals';
import { saveBlob } from '../save-blob';

const EXT_BY_MIME = new Map([
  ['image/png', 'png'],
  ['image/jpeg', 'jpg'],
  ['image/gif', 'gif'],
  ['image/webp', 'webp'],
  ['image/svg+xml', 'svg'],
  ['image/avif', 'avif'],
  ['image/bmp', 'bmp'],
]);

/** Copies an image as a PNG, the only format that every application accepts. */
export async function copyImageToClipboard(src: string) {
  const image = await originalOf(src);
  // Only the blob's type is checked here; the conversion loads the image again from `src`.
  const png = image.type === 'image/png' ? image : await encodePng(src);
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': png })]);
}

export async function downloadImage(src: string, nameCandidate?: string) {
  const image = await originalOf(src);
  saveBlob(image, imageFilename(image.type, nameCandidate));
}

/** Returns the candidate if it ends like a file name, or else a name for the type. */
export function imageFilename(mimeType: string, candidate = '') {
  if (/\.[a-z\d]{1,5}$/i.test(candidate)) return candidate;
  // For "image/jpeg" the map gives "jpg"; "image/x-icon" isn't in it, so the pattern gives
  // "x-icon"; "text/html" fits neither and ends as "png".
  return `image.${EXT_BY_MIME.get(mimeType) ?? /^image\/([a-z\d-]+)$/.exec(mimeType)?.[1] ?? 'png'}`;
}

async function encodePng(src: string): Promise<Blob> {
  let image = await loadImageElement(src);
  const { naturalWidth, naturalHeight } = image;
  const original = originals.get(src);
  if (original?.type.includes('svg')) {
    const drawn = await drawSvg(original, { width: naturalWidth, height: naturalHeight });
    const address = URL.createObjectURL(drawn);
    // The address must last until decoding has ended, and `finally` releases it after a failure
    // too.
    image = await loadImageElement(address).finally(() => URL.revokeObjectURL(address));
  }
  // A drawing may have no size of its own.
  const canvas = new OffscreenCanvas(naturalWidth || IMAGE_MAX_DIMENSION, naturalHeight || IMAGE_MAX_DIMENSION);
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.convertToBlob({ type: 'image/png' });
}

async function loadImageElement(src: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = src;
  await image.decode().catch((cause) => {
    throw new Error('image failed to decode', { cause });
  });
  return image;
}
