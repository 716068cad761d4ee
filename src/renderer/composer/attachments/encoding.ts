import { fitImageDimensions } from '@vorn/gateway-api/image-limits';

export type EncodedType = 'image/jpeg' | 'image/png';

/** To the worker, which takes one. */
export interface EncodeRequest {
  source: Blob | ImageBitmap;
  type: EncodedType;
}

/** From the worker, which ends then. */
export type EncodeAnswer = { encoded: Blob } | { error: unknown };

/** Draws a picture no larger than a message may carry it. */
export function drawFitted(
  source: ImageBitmap | HTMLImageElement,
  naturalWidth: number,
  naturalHeight: number,
  background?: string,
): OffscreenCanvas {
  const { width, height } = fitImageDimensions(naturalWidth, naturalHeight);
  const canvas = new OffscreenCanvas(width, height);
  // A graphics card would be busy with a large photo while the page wants to be drawn.
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('There is no canvas to draw on.');
  if (background) {
    context.fillStyle = background;
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = 'high'; // text in large screenshots stays readable
  context.drawImage(source, 0, 0, width, height);
  return canvas;
}
