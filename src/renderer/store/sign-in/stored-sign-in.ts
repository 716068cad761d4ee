import type { Session } from '@vorn/gateway-api/session';
import type { GetAppState, SetAppState } from '../app-state';
import { credential } from '../gateway/session-credential';
import { fetchSession } from '../session/fetch-session';
import { currentRuntime, endSession } from '../session/running-session';
import { isWindowLocked } from '../session/window-lock';
import { endSignIn, nextSignOut } from './end-sign-in';
import { isStateOfAnother } from './same-user';
import { readStoredToken } from './stored-token';
import { syncToolboxConfig } from './toolbox-config';

/** A token that the gateway has just accepted, and whose it is. */
export interface AcceptedToken {
  token: string;
  session: Session;
}

/** Returns the stored token if the gateway accepts it, else null. Signs the window out if there is none or it is refused. */
export async function verifyStoredToken(set: SetAppState): Promise<AcceptedToken | null> {
  const running = currentRuntime();
  const held = credential.current();
  const signOut = nextSignOut();
  /** Whether another check, or the user, has decided meanwhile. */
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
  // Refused sockets connect again. Once the gateway is back, it tells them whether the token is valid.
  else if (running) running.store.getState().rearmTransport();
  else set({ isAuthenticated: false, isSignInInDoubt: true });
  return null;
}

/**
 * Called when the gateway has refused a call, which is then repeated. Doesn't wait until a session is loaded, since the
 * refused call may be part of that.
 */
export async function refreshSignIn(set: SetAppState, get: GetAppState) {
  const running = currentRuntime();
  // A call from outside of a session must not bring back a user who has signed out.
  if (!running) return;
  const accepted = await verifyStoredToken(set);
  if (!accepted) return;
  if (isStateOfAnother(get(), accepted)) {
    // Another user has signed in at another window. The refused call must not be repeated in their name.
    endSession();
    set({ isAuthenticated: null });
    void get().checkAuth();
    return;
  }
  credential.adopt(accepted.token);
  running.store.getState().applySession(accepted.session);
  if (!isWindowLocked()) syncToolboxConfig();
}
