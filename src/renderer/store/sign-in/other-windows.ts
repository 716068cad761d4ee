import type { ServerEnvironment } from '@vorn/gateway-api/environments';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import { getEnvironment } from '../gateway/environment';
import { afterLastSaves } from '../leaving/last-saves';
import { clearSession, forgetUser } from './end-sign-in';
import { readStoredToken } from './stored-token';
import { syncToolboxConfig } from './toolbox-config';

// Windows at the same gateway share the stored token, so a sign-out at one of them signs out all.

const CHANNEL = 'vorn:sign-out';
let channel: BroadcastChannel | null = null;

/** Call this once the token is deleted, so that windows which had read it earlier sign out, too. */
export function signOutOtherWindows(environment: ServerEnvironment) {
  channel?.postMessage(environment);
}

/** Signs this window out when another one does. Returns a function that stops this. */
export function followOtherWindows(store: StoreApi<AppState>): () => void {
  const opened = new BroadcastChannel(CHANNEL);
  channel = opened;
  opened.onmessage = ({ data: environment }) => {
    if (environment === getEnvironment()) afterLastSaves(() => void leave(store));
  };
  return () => {
    opened.close();
    channel = null;
  };
}

async function leave({ getState, setState }: StoreApi<AppState>) {
  // Somebody who is signing in through the browser may go on.
  if (getState().loginStage === 'inBrowser') forgetUser(setState);
  else clearSession(setState);
  // The other window has ended the toolbox, but this one may have started it again since.
  if ((await readStoredToken()) === null) syncToolboxConfig();
}
