import { onAuthRefresh } from '@vorn/gateway-api/auth-refresh';
import { sleep } from '@vorn/gateway-api/clock';
import { httpURL, wsBaseURL } from '@vorn/gateway-api/environments';
import { resetPendingCreates } from '@vorn/gateway-api/pending-creates';
import { create } from 'zustand';
import { getEnvironment } from '../store/gateway/environment';
import { logHttpError } from '../store/gateway/log-http-error';
import { credential } from '../store/gateway/session-credential';
import { fetchSession } from '../store/session/fetch-session';
import { policyBricks } from '../store/session/policy-bricks';
import { currentRuntime, endSession, onRuntimeChange, startSession } from '../store/session/running-session';

interface SignIn {
  state: 'checking' | 'signed-out' | 'signing-in' | 'signed-in';
  problem: string | null;
}

const RETRY_MS = 2000;

export const useSignIn = create<SignIn>(() => ({ state: 'checking', problem: null }));
const { setState: set } = useSignIn;

/** Goes on with the stored sign-in. With `sign-in=1` in its address, the page signs in by itself, once. */
export async function start() {
  onAuthRefresh(checkSignIn);
  policyBricks.onBrick(() => {
    currentRuntime()?.suspend();
    void shareMachine(null);
  });
  onRuntimeChange((runtime) => {
    runtime?.store.events.on('sessionRevoked', () => void signOut('You were signed out from elsewhere.'));
    runtime?.store.events.on('notificationAuthClosed', async () => {
      await sleep(RETRY_MS);
      if (currentRuntime() === runtime) await checkSignIn();
    });
  });
  await checkSignIn();

  const address = new URL(location.href);
  if (address.searchParams.get('sign-in') !== '1') return;
  address.searchParams.delete('sign-in');
  history.replaceState(null, '', address);
  if (useSignIn.getState().state === 'signed-out') await signIn();
}

/** Starts the session, or goes on with the running one, if the gateway takes the stored token. */
async function checkSignIn(): Promise<void> {
  const running = currentRuntime();
  const token = await credential.refresh();
  const probe = token === null ? null : await fetchSession(token);
  if (currentRuntime() !== running || isLocked()) return;
  if (probe?.state === 'unreachable') {
    // Its sockets find out when the gateway is back, and ask again if that refuses them.
    if (running) return running.store.getState().rearmTransport();
    set({ problem: 'The gateway could not be reached.' });
    await sleep(RETRY_MS);
    return checkSignIn();
  }
  if (probe?.state !== 'ok') {
    if (running || token) await signOut('Your sign-in is no longer valid.');
    else set({ state: 'signed-out' });
    return;
  }

  // Another window may have signed out, and in as someone else.
  const isSameUser = running?.store.getState().user?.id === probe.session.user.id;
  const runtime = running && isSameUser ? running : startSession();
  runtime.store.getState().applySession(probe.session);
  if (isLocked()) return;
  set({ state: 'signed-in', problem: null });
  void shareMachine(token);
  if (runtime === running) return runtime.store.getState().rearmTransport();
  runtime.resume();
  void runtime.boot(); // whose calls, when they are refused, wait for this check
}

export async function signIn() {
  set({ state: 'signing-in', problem: null });
  const result = await desktopBridge.pkceLogin(httpURL(getEnvironment()));
  if (result.success) await checkSignIn();
  else set({ state: 'signed-out', problem: result.cancelled ? null : result.error });
}

export async function signOut(problem: string | null = null) {
  set({ problem });
  try {
    // First, since a call without a token is refused, which brings back a session whose token is still there.
    await desktopBridge.deleteAuthToken();
  } catch (error) {
    logHttpError('signOut', error);
    set({ problem: 'Your sign-in could not be removed from this machine.' });
  }
  set({ state: 'signed-out' });
  endSession();
  credential.adopt(null);
  resetPendingCreates();
  policyBricks.getState().clear();
  void shareMachine(null);
}

function isLocked() {
  const { clientLockout, accountDisabled } = policyBricks.getState();
  return clientLockout !== null || accountDisabled;
}

/** Makes this machine one of the user's devices; null ends that. */
async function shareMachine(token: string | null) {
  try {
    await desktopBridge.setToolboxConfig({ gatewayWsUrl: token && wsBaseURL(getEnvironment()), token });
  } catch (error) {
    logHttpError('setToolboxConfig', error);
  }
}
