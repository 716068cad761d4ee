export interface EncodeRequest {
  source: Blob;
  type: 'image/jpeg' | 'image/png' | 'image/webp';
  /** The image is reduced to what a message may carry, or to what a tile shows. */
  size: 'message' | 'tile';
}

export type EncodeAnswer = { encoded: Blob } | { error: unknown };

/** Encodes an image anew. Each call has its own worker, whose end frees the memory: a large photo takes half a gigabyte. */
export function encodeImage(request: EncodeRequest, signal?: AbortSignal): Promise<Blob> {
  const worker = new Worker(new URL('./encode-worker.ts', import.meta.url), { type: 'module' });
  const encoded = new Promise<Blob>((resolve, reject) => {
    worker.addEventListener('message', ({ data }: MessageEvent<EncodeAnswer>) =>
      'error' in data ? reject(data.error) : resolve(data.encoded),
    );
    worker.addEventListener('error', ({ message }) => reject(new Error(message || 'The image could not be encoded.')));
    signal?.addEventListener('abort', () => reject(signal.reason));
  });
  worker.postMessage(request);
  return encoded.finally(() => worker.terminate());
}
