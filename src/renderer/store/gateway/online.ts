import type { Connectivity } from '@vorn/client-core/transport/connectivity';
import { abortError } from '@vorn/gateway-api/abort';
import { sleep } from '@vorn/gateway-api/clock';
import { ServerEnvironment } from '@vorn/gateway-api/environments';
import { getEnvironment, onEnvironmentChange } from './environment';
import { reachability } from './reachability';

/** Whether the window can reach its gateway. One on this machine needs no network. */
export function isOnline() {
  return navigator.onLine || getEnvironment() === ServerEnvironment.Local;
}

/** Calls the listener only when the state really changes. Returns a function that removes it. */
export function subscribeToNetworkState(listener: (online: boolean) => void): () => void {
  let wasOnline = isOnline();
  const check = () => {
    if (isOnline() === wasOnline) return;
    wasOnline = isOnline();
    listener(wasOnline);
  };
  addEventListener('online', check);
  addEventListener('offline', check);
  const stopFollowingEnvironment = onEnvironmentChange(check);
  return () => {
    removeEventListener('online', check);
    removeEventListener('offline', check);
    stopFollowingEnvironment();
  };
}

/** Resolves true once the network is up and false after `timeoutMs`; rejects with the abort error. */
export async function waitForOnline(timeoutMs: number, signal?: AbortSignal): Promise<boolean> {
  if (signal?.aborted) throw abortError();
  if (isOnline()) return true;
  const change = new AbortController();
  const unsubscribe = subscribeToNetworkState(() => change.abort());
  try {
    await sleep(timeoutMs, signal ? AbortSignal.any([signal, change.signal]) : change.signal);
    return false;
  } catch (error) {
    if (signal?.aborted) throw error;
    return true;
  } finally {
    unsubscribe();
  }
}

/** The listener is called when the machine has woken up and the main process has closed the old connections. */
export function subscribeToPowerResume(listener: () => void): () => void {
  return desktopBridge.onPowerResume(listener);
}

export const rendererConnectivity: Connectivity = {
  isOnline,
  onOnlineChange: subscribeToNetworkState,
  onResume: subscribeToPowerResume,
  onAnswer: reachability.onAnswer,
  tellOfAnswer: reachability.tellOfAnswer,
};
