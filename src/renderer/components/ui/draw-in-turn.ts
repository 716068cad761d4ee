import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';

/** How long the window draws without a pause. The rest of a frame is left for scrolling and typing. */
const TURN_MS = 8;
/** In a busy window, the next turn comes after this time. */
const PATIENCE_MS = 30;

const waiting = new Set<() => void>();
let isScheduled = false;

/**
 * Draws what needn't be there at once, one part at a time: `change` sets a state, after what others have asked for
 * before. All share the time that a frame has to spare, and the window can react in between. A part should take a few
 * milliseconds; when it is drawn, its component asks for the next one. Returns a function that cancels the request.
 */
export function drawInTurn(change: () => void): () => void {
  waiting.add(change);
  schedule();
  return () => void waiting.delete(change);
}

function schedule() {
  if (isScheduled || waiting.size === 0) return;
  isScheduled = true;
  requestIdleCallback(drawNext, { timeout: PATIENCE_MS });
}

function drawNext() {
  const end = performance.now() + TURN_MS;
  try {
    for (const change of waiting) {
      waiting.delete(change);
      flushSync(change);
      void document.body.offsetHeight; // forces layout, which belongs to the turn's time
      if (performance.now() > end) break;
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
