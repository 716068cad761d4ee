import { flushSync } from 'react-dom';

const waiting = new Set<() => void>();

/**
 * Makes a change of state that takes long to draw, once those asked for before are drawn. Between them the window can
 * react. Returns what takes the request back.
 */
export function drawInTurn(change: () => void): () => void {
  if (waiting.size === 0) setTimeout(drawNext);
  waiting.add(change);
  return () => void waiting.delete(change);
}

function drawNext() {
  const [change] = waiting;
  if (!change) return;
  waiting.delete(change);
  if (waiting.size > 0) setTimeout(drawNext);
  flushSync(change);
}
