import { onAuthRefresh } from '@vorn/gateway-api/auth-refresh';
import { resetPendingCreates } from '@vorn/gateway-api/pending-creates';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import { fileStore } from '../files/file-store';
import { clearTreeControllers } from '../files/tree-controller';
import { credential } from '../gateway/session-credential';
import { fetchSession } from '../session/fetch-session';
import { type Brick, policyBricks } from '../session/policy-bricks';
import { currentRuntime, onRuntimeChange } from '../session/running-session';
import type { SessionRuntime } from '../session/session-runtime';
import { wireSessionChrome } from '../session-chrome';
import { followGatewayReach } from './gateway-reach';
import { followOtherWindows } from './other-windows';
import { holdSessionsLock } from './storage-remains';
import { refreshSignIn } from './stored-sign-in';
import { installToolboxNetworkRecovery, stopToolbox } from './toolbox-config';

/** Lets the window follow whoever is signed in. Called once, when its store is there. Returns what ends that. */
export function installSignIn(store: StoreApi<AppState>): () => void {
  const { getState: get, setState: set } = store;
  let unwireSessionChrome = () => {};
  let freeSessionsLock = () => {};

  function handleRuntime(runtime: SessionRuntime | null) {
    unwireSessionChrome();
    unwireSessionChrome = () => {};
    freeSessionsLock();
    if (runtime) {
      freeSessionsLock = holdSessionsLock();
      unwireSessionChrome = wireSessionChrome(runtime, store);
      return;
    }
    // What is left of the session beside its store: calls that wait, files that the next user may not see, and notices,
    // which tell of its threads and act on them.
    resetPendingCreates();
    fileStore().clear();
    clearTreeControllers();
    set(({ toasts }) => ({ toasts: toasts.filter(({ outlivesSession }) => outlivesSession) }));
  }

  onAuthRefresh(() => refreshSignIn(set, get));
  const stops = [
    policyBricks.onBrick(handleBrick),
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
  // A socket that closes for this reason does not name the version that is wanted. The refusal of a call does.
  const isVersionMissing = brick === 'clientRetired' && !policyBricks.getState().clientLockout?.minVersion;
  if (isVersionMissing && token !== null) void fetchSession(token);
}
