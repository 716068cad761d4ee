import type { GetAppState, SetAppState } from '../app-state';
import { credential } from '../gateway/session-credential';
import { fetchSession } from '../session/fetch-session';
import { isWindowLocked } from '../session/policy-bricks';
import { currentRuntime, endSession } from '../session/running-session';
import { type AcceptedToken, isStateOfAnother } from './accepted-token';
import { endSignIn, nextSignOut } from './end-sign-in';
import { readStoredToken } from './stored-token';
import { syncToolboxConfig } from './toolbox-config';

/** Null unless the gateway accepts the stored token. The window is signed out if it refuses it, or if there is none. */
export async function verifyStoredToken(set: SetAppState): Promise<AcceptedToken | null> {
  const running = currentRuntime();
  const held = credential.current();
  const signOut = nextSignOut();
  /** By another check, or by the user, who knows better. */
  const isDecided = () => signOut.aborted || currentRuntime() !== running || credential.current() !== held;

  const token = await readStoredToken();
  if (isDecided()) return null;
  if (token === null) {
    endSignIn(set);
    return null;
  }
  const probe = await fetchSession(token);
  if (isDecided() || isWindowLocked()) return null;
  if (probe.state === 'ok') return { token, session: probe.session };
  if (probe.state === 'invalid') endSignIn(set);
  // Sockets that were refused try again: once the gateway is back, it says what it thinks of the token.
  else if (running) running.store.getState().rearmTransport();
  else set({ isAuthenticated: false, isSignInInDoubt: true });
  return null;
}

/**
 * Runs when the gateway has refused a call, which is then repeated. It waits for no session to load: the refused call
 * may be part of that.
 */
export async function refreshSignIn(set: SetAppState, get: GetAppState) {
  const running = currentRuntime();
  // A call from outside of a session must not bring back a user who has signed out.
  if (!running) return;
  const accepted = await verifyStoredToken(set);
  if (!accepted) return;
  if (isStateOfAnother(get(), accepted)) {
    // Another window has signed in as somebody else, in whose name the refused call must not be repeated.
    endSession();
    set({ isAuthenticated: null });
    void get().checkAuth();
    return;
  }
  credential.adopt(accepted.token);
  running.store.getState().applySession(accepted.session);
  if (!isWindowLocked()) syncToolboxConfig();
}
