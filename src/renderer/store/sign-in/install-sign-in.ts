import { onAuthRefresh } from '@vorn/gateway-api/auth-refresh';
import { resetPendingCreates } from '@vorn/gateway-api/pending-creates';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import { fileStore } from '../files/file-store';
import { clearTreeControllers } from '../files/tree-controller';
import { credential } from '../gateway/session-credential';
import { fetchSession } from '../session/fetch-session';
import { currentRuntime, onRuntimeChange } from '../session/running-session';
import type { SessionRuntime } from '../session/session-runtime';
import { type Brick, policyBricks } from '../session/window-lock';
import { wireSessionChrome } from '../session-chrome';
import { followGatewayReach } from './gateway-reach';
import { followOtherWindows } from './other-windows';
import { refreshSignIn } from './stored-sign-in';
import { installToolboxNetworkRecovery, stopToolbox } from './toolbox-config';

/** Makes the window follow sign-ins and sign-outs. Call it once, at the start. Returns a function that stops this. */
export function installSignIn(store: StoreApi<AppState>): () => void {
  const { getState: get, setState: set } = store;
  let unwireSessionChrome = () => {};

  /** Those that hold something wait, out of view, for their user's return. */
  const removeSessionToasts = () =>
    set(({ toasts }) => ({ toasts: toasts.filter(({ outlivesSession, holds }) => outlivesSession || holds) }));

  function handleRuntime(runtime: SessionRuntime | null) {
    unwireSessionChrome();
    unwireSessionChrome = () => {};
    if (runtime) {
      unwireSessionChrome = wireSessionChrome(runtime, store);
      return;
    }
    // Clears what the session leaves outside of its store: waiting calls, files that the next user may not see, and
    // notices about its threads.
    resetPendingCreates();
    fileStore().clear();
    clearTreeControllers();
    removeSessionToasts();
  }

  onAuthRefresh(() => refreshSignIn(set, get));
  const stops = [
    policyBricks.onBrick((brick) => {
      handleBrick(brick);
      removeSessionToasts(); // they would lie on the only button, and lead nowhere
    }),
    onRuntimeChange(handleRuntime),
    followGatewayReach(store),
    followOtherWindows(store),
    installToolboxNetworkRecovery(),
  ];
  return () => {
    for (const stop of stops) stop();
    unwireSessionChrome();
  };
}

function handleBrick(brick: Brick) {
  currentRuntime()?.suspend();
  stopToolbox();
  const token = credential.current();
  // A socket that closes for this reason doesn't name the required version, but the refusal of a call does.
  const isVersionMissing = brick === 'clientRetired' && !policyBricks.getState().clientLockout?.minVersion;
  if (isVersionMissing && token !== null) void fetchSession(token);
}
