import type { ColoredLines, ColoredSection, HighlightAnswer, HighlightRequest } from './highlighting';

type Listener = (colored: ColoredSection | ColoredLines) => void;

let lastId = 0;
let worker: Worker | undefined;
const listeners = new Map<number, Listener>();

/** Each text has an id of its own. */
export const newHighlightId = () => ++lastId;

/** A worker finds the colours, since grammars take long to load and to run. */
export function highlight(request: HighlightRequest) {
  worker ??= startWorker();
  worker.postMessage(request);
}

/** Returns what stops it. */
export function onColors(id: number, listener: Listener): () => void {
  listeners.set(id, listener);
  return () => listeners.delete(id);
}

function startWorker() {
  const started = new Worker(new URL('./highlight-worker.ts', import.meta.url), { type: 'module' });
  started.addEventListener('message', ({ data }: MessageEvent<HighlightAnswer>) => {
    if ('error' in data) console.error('[code] A text could not be highlighted:', data.error);
    else listeners.get(data.id)?.(data);
  });
  started.addEventListener('error', ({ message }) => {
    console.error('[code] The highlighter failed:', message);
    started.terminate();
    worker = undefined; // the next text starts another
  });
  return started;
}
