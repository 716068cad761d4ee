import { createBlobTransport } from '@vorn/gateway-api/blob-transport';
import { xhrUpload } from '@vorn/gateway-api/xhr-upload';

declare global {
  /** For pages that a test drives: uploads a file of this size, and returns all progress that was reported. */
  var uploadFile: typeof upload;
}

async function upload({ url, token, size }: { url: string; token: string; size: number }) {
  const steps: number[] = [];
  const { uploadBlob } = createBlobTransport(
    {
      baseURL: () => url,
      authToken: () => token,
      clientVersion: '1.0.0+test',
      extraHeaders: {},
      waitForOnline: async () => true,
      random: () => 0, // the shortest pauses between attempts
    },
    { upload: xhrUpload },
  );
  const body = new Uint8Array(size).map((_, index) => index);
  const onProgress = (loaded: number) => steps.push(loaded);
  const blob = await uploadBlob({ body, mimeType: 'image/png', filename: 'Höhenweg im Winter.png', onProgress });
  return { blob, steps };
}

globalThis.uploadFile = upload;
