import type { GetAppState, SetAppState } from '../app-state';

/** Brings the kept navigation in line with what the session has loaded, once for each sign-in. */
export function restoreNavState(_set: SetAppState, _get: GetAppState) {
  throw new Error('not there yet');
}
