import { fitImageDimensions, IMAGE_MAX_DIMENSION, IMAGE_MAX_UPLOAD_BYTES } from '@vorn/gateway-api/image-limits';
import { isHeic, isSvg } from '@vorn/gateway-api/mime-types';
import { isDrawable } from '../files/drawable-svg';
import { encodeImage } from './encode-image';

/** Images are prepared one after the other, since large photos take much memory. */
let last: Promise<unknown> = Promise.resolve();

/** Returns the image as a message carries it, a JPEG or PNG of limited size, or null when it is still too large. */
export function processImageForUpload(image: Blob, signal?: AbortSignal): Promise<Blob | null> {
  const next = last.then(() => {
    signal?.throwIfAborted();
    return convert(image, signal);
  });
  last = next.catch(() => {});
  return next.then((prepared) => (prepared.size > IMAGE_MAX_UPLOAD_BYTES ? null : prepared));
}

function convert(image: Blob, signal?: AbortSignal): Promise<Blob> {
  if (isHeic(image.type)) return transcodeHeic(image);
  if (isSvg(image.type)) return svgToPng(image);
  const type = image.type === 'image/jpeg' ? 'image/jpeg' : 'image/png';
  return encodeImage({ source: image, type, size: 'message' }, signal);
}

async function transcodeHeic(image: Blob): Promise<Blob> {
  const result = await desktopBridge.transcodeHeic(new Uint8Array(await image.arrayBuffer()));
  if (!result.ok) throw new Error(result.reason);
  return new Blob([result.bytes], { type: result.mimeType });
}

/** Draws an SVG in the page, since workers can't. */
async function svgToPng(drawing: Blob): Promise<Blob> {
  if (!isDrawable(await drawing.text())) throw new Error('It would take too long to draw.');
  const url = URL.createObjectURL(await withSize(drawing));
  try {
    const image = new Image();
    image.src = url;
    await image.decode().catch((cause) => {
      throw new Error('SVG failed to rasterize', { cause });
    });
    const { width, height } = fitImageDimensions(image.naturalWidth, image.naturalHeight);
    const source = await createImageBitmap(image, { resizeWidth: width, resizeHeight: height });
    return await encodeImage({ source, type: 'image/png', size: 'message', background: '#ffffff' });
  } finally {
    URL.revokeObjectURL(url);
  }
}

/** Gives a size to a drawing without one, which would come out tiny otherwise. */
async function withSize(drawing: Blob): Promise<Blob> {
  const { documentElement: root } = new DOMParser().parseFromString(await drawing.text(), 'image/svg+xml');
  const sides = ['width', 'height'];
  if (sides.some((side) => /\d\s*[a-z]*\s*$/i.test(root.getAttribute(side) ?? ''))) return drawing;
  for (const side of sides) root.setAttribute(side, String(IMAGE_MAX_DIMENSION));
  return new Blob([root.outerHTML], { type: drawing.type });
}
