import type { ColoredLines, ColoredSection, HighlightAnswer, HighlightRequest } from './highlighting';

type Listener = (colored: ColoredSection | ColoredLines) => void;

let lastId = 0;
let worker: Worker | undefined;
/** Texts that the worker knows. */
const held = new Set<number>();
const listeners = new Map<number, Listener>();

/** Each text has an id of its own. */
export const newHighlightId = () => ++lastId;

/** A worker finds the colours, since grammars take long to load and to run. */
export function highlight(request: HighlightRequest) {
  worker ??= startWorker();
  worker.postMessage(request);
  if ('text' in request && request.text === null) held.delete(request.id);
  else held.add(request.id);
}

/** Whether the highlighter knows the text. A highlighter that was started again knows none. */
export const isHighlighted = (id: number) => held.has(id);

/** Calls the listener with a text's colours as they are found. Returns a function that stops this. */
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
    held.clear();
    worker = undefined; // the next text starts another
  });
  return started;
}
