import { IMAGE_JPEG_QUALITY } from '@vorn/gateway-api/image-limits';
import { drawFitted, type EncodeAnswer, type EncodedType, type EncodeRequest } from './encoding';

addEventListener('message', async ({ data: { source, type } }: MessageEvent<EncodeRequest>) => {
  try {
    answer({ encoded: await drawAndEncode(await createImageBitmap(source), type) });
  } catch (error) {
    answer({ error });
  }
});

function drawAndEncode(bitmap: ImageBitmap, type: EncodedType): Promise<Blob> {
  const canvas = drawFitted(bitmap, bitmap.width, bitmap.height);
  bitmap.close();
  return canvas.convertToBlob({ type, quality: IMAGE_JPEG_QUALITY });
}

const answer = (message: EncodeAnswer) => postMessage(message);
