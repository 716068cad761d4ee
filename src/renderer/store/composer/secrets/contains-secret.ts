/** Whether a text seems to hold a credential. Rejects when it can't be told. */
export function containsSecret(text: string): Promise<boolean> {
  const worker = new Worker(new URL('./secret-worker.ts', import.meta.url), { type: 'module' });
  return new Promise<boolean>((resolve, reject) => {
    worker.addEventListener('message', ({ data }: MessageEvent<boolean>) => resolve(data));
    worker.addEventListener('error', ({ message }) => reject(new Error(message)));
    worker.postMessage(text);
  }).finally(() => worker.terminate());
}
