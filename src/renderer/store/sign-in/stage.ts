import { useStore as useOtherStore } from 'zustand';
import type { AppState } from '../app-state';
import { useStore } from '../app-store';
import { type PolicyBricks, policyBricks } from '../session/window-lock';

export type Stage =
  'accountDisabled' | 'versionRetired' | 'checking' | 'unreachable' | 'signedOut' | 'inBrowser' | 'loading' | 'ready';

/**
 * What fills the window, by who moves it there:
 *
 * | accountDisabled | `policyBricks`, when the gateway refuses the account                                  |
 * | versionRetired  | `policyBricks`, when the gateway refuses this version                                 |
 * | checking        | the load of the page, until `checkAuth` is done; `login`, until it needs a browser    |
 * | unreachable     | `checkAuth`, when the gateway does not say whether the stored sign-in holds           |
 * | signedOut       | `logout` and `setEnvironment` of any window, which also unlock; `endSignIn`, when the |
 * |                 | gateway or another window has ended the sign-in                                       |
 * | inBrowser       | `login`, until the browser leads back or `cancelPkceLogin` is called                  |
 * | loading         | `checkAuth` and `login`, once the gateway has accepted the token                      |
 * | ready           | the same two, once the session has loaded                                             |
 *
 * `isAuthenticated` stays false until a `login` is done: its "checking" and "loading" belong to the sign-in screen.
 */
export function selectStage(app: AppState, { accountDisabled, clientLockout }: PolicyBricks): Stage {
  if (accountDisabled) return 'accountDisabled';
  if (clientLockout) return 'versionRetired';
  if (app.isAuthenticated === null) return 'checking';
  if (app.isAuthenticated) return app.initialDataLoaded ? 'ready' : 'loading';
  return app.loginStage ?? (app.isSignInInDoubt ? 'unreachable' : 'signedOut');
}

export function useStage(): Stage {
  const locks = usePolicyBricks((bricks) => bricks);
  return useStore((app) => selectStage(app, locks));
}

/** Reads what locks the window: a disabled account, or a version that the gateway refuses. */
export const usePolicyBricks = <Selected>(selector: (bricks: PolicyBricks) => Selected): Selected =>
  useOtherStore(policyBricks, selector);
