import { fitImageDimensions, IMAGE_JPEG_QUALITY, IMAGE_MAX_DIMENSION } from '@vorn/gateway-api/image-limits';
import type { EncodeAnswer, EncodeRequest } from './encode-image';

/** The side of a tile in pixels, on a screen with two pixels for each CSS pixel. */
const TILE_SIZE = 160;

/**
 * Limits the size of decoded photos: to the area of a square with this side. The decoder reduces in steps of an eighth,
 * so that a photo can become half as wide as allowed. That is still enough, even for a long photo that covers its tile.
 */
const ENOUGH = { message: 2 * IMAGE_MAX_DIMENSION, tile: 8 * TILE_SIZE };

addEventListener('message', async ({ data }: MessageEvent<EncodeRequest>) => {
  try {
    answer({ encoded: await drawAndEncode(await decode(data), data) });
  } catch (error) {
    answer({ error });
  }
});

async function decode({ source, size }: EncodeRequest): Promise<ImageBitmap | VideoFrame> {
  if (source.type === 'image/jpeg') {
    try {
      return await decodeReduced(source, ENOUGH[size]);
    } catch {
      // The file is damaged, or of another type than its name says.
    }
  }
  return createImageBitmap(source);
}

/** Decodes a large photo at a fraction of its size, which takes a quarter of the time. */
async function decodeReduced(photo: Blob, enough: number): Promise<VideoFrame> {
  const decoder = new ImageDecoder({
    data: photo.stream(),
    type: photo.type,
    desiredWidth: enough,
    desiredHeight: enough,
  });
  try {
    return (await decoder.decode()).image;
  } finally {
    decoder.close();
  }
}

function drawAndEncode(picture: ImageBitmap | VideoFrame, { type, size }: EncodeRequest): Promise<Blob> {
  const isFrame = picture instanceof VideoFrame;
  const { width, height } = (size === 'tile' ? fitTile : fitImageDimensions)(
    isFrame ? picture.displayWidth : picture.width,
    isFrame ? picture.displayHeight : picture.height,
  );
  const canvas = new OffscreenCanvas(width, height);
  // Draws without the graphics card, which a large photo would keep from drawing the page.
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('There is no canvas to draw on.');
  context.imageSmoothingQuality = 'high'; // text in large screenshots stays readable
  context.drawImage(picture, 0, 0, width, height);
  picture.close();
  return canvas.convertToBlob({ type, quality: IMAGE_JPEG_QUALITY });
}

/** Returns the size at which the picture covers its tile. */
function fitTile(width: number, height: number) {
  const scale = Math.min(1, TILE_SIZE / Math.min(width, height));
  return { width: Math.round(width * scale), height: Math.round(height * scale) };
}

const answer = (message: EncodeAnswer) => postMessage(message);
