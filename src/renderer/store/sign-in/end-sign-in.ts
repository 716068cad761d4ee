import type { SetAppState } from '../app-state';
import { closeAllSessions } from '../files/editing/editor-sessions';
import { credential } from '../gateway/session-credential';
import { finishAllSaves } from '../last-saves';
import { policyBricks } from '../session/policy-bricks';
import { endSession } from '../session/running-session';
import { sessionStateDefaults } from './session-defaults';
import { syncToolboxConfig } from './toolbox-config';

const LAST_SAVES_MS = 2000;

let signOut = new AbortController();

/** Fires when the user signs out or goes to another gateway: a sign-in that was begun before is not wanted then. */
export const nextSignOut = () => signOut.signal;

/** The gateway, or another window, has ended it. What the user was at waits until they are back. */
export function endSignIn(set: SetAppState) {
  credential.adopt(null);
  endSession();
  syncToolboxConfig();
  set({ isAuthenticated: false, isSignInInDoubt: false });
}

/** What was typed last is saved before they leave, unless that takes too long. */
export function afterLastSaves(leave: () => void) {
  const saving = finishAllSaves();
  if (saving === null) leave();
  else void Promise.race([saving, new Promise((resolve) => setTimeout(resolve, LAST_SAVES_MS))]).then(leave);
}

/** The user has ended it: nothing of theirs stays. */
export function clearSession(set: SetAppState) {
  signOut.abort();
  signOut = new AbortController();
  forgetUser(set);
}

/** Leaves a sign-in alone that is under way. */
export function forgetUser(set: SetAppState) {
  credential.adopt(null);
  policyBricks.getState().clear();
  endSession();
  set(sessionStateDefaults());
  closeAllSessions();
}
