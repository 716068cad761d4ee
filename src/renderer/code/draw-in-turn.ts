import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';

/** How long changes are drawn without a pause. The rest of a frame is left for scrolling and typing. */
const STEP_MS = 5;

const waiting = new Set<() => void>();
let isScheduled = false;

/**
 * Makes a change of state that takes long to draw, after those that were requested before. The window can react between
 * them. Returns a function that cancels the request.
 */
export function drawInTurn(change: () => void): () => void {
  waiting.add(change);
  schedule();
  return () => void waiting.delete(change);
}

function schedule() {
  if (isScheduled || waiting.size === 0) return;
  isScheduled = true;
  setTimeout(drawNext);
}

function drawNext() {
  const begin = performance.now();
  try {
    for (const change of waiting) {
      waiting.delete(change);
      flushSync(change);
      if (performance.now() - begin > STEP_MS) break;
    }
  } finally {
    isScheduled = false;
    schedule();
  }
}

/** Follows a value that changes for hundreds of components at once: each is drawn with the new one when its turn comes. */
export function useInTurn<Value>(value: Value): Value {
  const [shown, show] = useState(value);
  useEffect(() => (value === shown ? undefined : drawInTurn(() => show(value))), [value, shown]);
  return shown;
}
