export interface EncodeRequest {
  source: Blob | ImageBitmap;
  type: 'image/jpeg' | 'image/png' | 'image/webp';
  /** No larger than a message may carry it, or than a tile shows it. */
  size: 'message' | 'tile';
  /** Under what is transparent. */
  background?: string;
}

export type EncodeAnswer = { encoded: Blob } | { error: unknown };

/** Draws an image anew. A worker of its own does it, which then gives its memory back: a large photo takes half a gigabyte. */
export function encodeImage(request: EncodeRequest, signal?: AbortSignal): Promise<Blob> {
  const worker = new Worker(new URL('./encode-worker.ts', import.meta.url), { type: 'module' });
  const encoded = new Promise<Blob>((resolve, reject) => {
    worker.addEventListener('message', ({ data }: MessageEvent<EncodeAnswer>) =>
      'error' in data ? reject(data.error) : resolve(data.encoded),
    );
    worker.addEventListener('error', ({ message }) => reject(new Error(message || 'The image could not be encoded.')));
    signal?.addEventListener('abort', () => reject(signal.reason));
  });
  const { source } = request;
  worker.postMessage(request, source instanceof ImageBitmap ? [source] : []);
  return encoded.finally(() => worker.terminate());
}
