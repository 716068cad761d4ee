import { fitImageDimensions, IMAGE_JPEG_QUALITY } from '@vorn/gateway-api/image-limits';
import type { EncodeAnswer, EncodeRequest } from './encode-image';

/** Pixels of a tile's sides, on a screen with two for each. */
const TILE_SIZE = 160;

addEventListener('message', async ({ data }: MessageEvent<EncodeRequest>) => {
  try {
    answer({ encoded: await drawAndEncode(await createImageBitmap(data.source), data) });
  } catch (error) {
    answer({ error });
  }
});

function drawAndEncode(bitmap: ImageBitmap, { type, size, background }: EncodeRequest): Promise<Blob> {
  const { width, height } = (size === 'tile' ? fitTile : fitImageDimensions)(bitmap.width, bitmap.height);
  const canvas = new OffscreenCanvas(width, height);
  // A graphics card would be busy with a large photo while the page wants to be drawn.
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('There is no canvas to draw on.');
  if (background) {
    context.fillStyle = background;
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = 'high'; // text in large screenshots stays readable
  context.drawImage(bitmap, 0, 0, width, height);
  bitmap.close();
  return canvas.convertToBlob({ type, quality: IMAGE_JPEG_QUALITY });
}

/** The picture covers its tile. */
function fitTile(width: number, height: number) {
  const scale = Math.min(1, TILE_SIZE / Math.min(width, height));
  return { width: Math.round(width * scale), height: Math.round(height * scale) };
}

const answer = (message: EncodeAnswer) => postMessage(message);
