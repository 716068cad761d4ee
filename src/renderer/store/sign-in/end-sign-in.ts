import type { SetAppState } from '../app-state';
import { closeAllSessions } from '../files/editing/editor-sessions';
import { credential } from '../gateway/session-credential';
import { endSession } from '../session/running-session';
import { policyBricks } from '../session/window-lock';
import { sessionStateDefaults } from './session-defaults';
import { syncToolboxConfig } from './toolbox-config';

let signOut = new AbortController();

/** Returns a signal for the next time when the user signs out or changes the gateway. It cancels sign-ins begun before. */
export const nextSignOut = () => signOut.signal;

/** Called when the gateway or another window has ended the sign-in. The user's state is kept until they return. */
export function endSignIn(set: SetAppState) {
  credential.adopt(null);
  endSession();
  syncToolboxConfig();
  set({ isAuthenticated: false, isSignInInDoubt: false });
}

/** Called when the user has signed out: nothing of theirs is kept. */
export function clearSession(set: SetAppState) {
  signOut.abort();
  signOut = new AbortController();
  forgetUser(set);
}

/** Like `clearSession`, but doesn't cancel a sign-in that is under way. */
export function forgetUser(set: SetAppState) {
  credential.adopt(null);
  policyBricks.getState().clear();
  clearState(set);
}

/** Ends the session, and removes all that the window has of its user. */
export function clearState(set: SetAppState) {
  endSession();
  set(({ toasts }) => ({
    ...sessionStateDefaults(),
    toasts: toasts.filter(({ outlivesSession }) => outlivesSession),
  }));
  closeAllSessions();
}
