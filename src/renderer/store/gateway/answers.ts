import { callListener } from '@vorn/client-core/store/call-listener';
import type { HttpCallRecord } from '@vorn/gateway-api/rest-request';

const listeners = new Set<() => void>();

/** What proxies answer while the gateway behind them is out of reach. */
const UNREACHED: ReadonlySet<number | null> = new Set([null, 502, 503, 504]);

/** Calls the listener for each answer to a request and for each socket that opens. Returns a function that removes it. */
export function onAnswer(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function tellOfAnswer() {
  for (const listener of [...listeners]) callListener(listener, undefined);
}

/** Call this after each attempt at a request. */
export function noteCall({ status }: Pick<HttpCallRecord, 'status'>) {
  if (!UNREACHED.has(status)) tellOfAnswer();
}
