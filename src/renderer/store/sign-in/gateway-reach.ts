import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import { fetchSession } from '../session/fetch-session';
import { isWindowLocked, policyBricks } from '../session/policy-bricks';

const isSignedOut = ({ isAuthenticated }: AppState) => isAuthenticated === false && !isWindowLocked();

/** Asks whether the gateway answers, for a user who is signed out. */
export async function askGateway({ getState, setState }: StoreApi<AppState>) {
  // The gateway refuses a call without a token. That is an answer, too.
  const { state } = await fetchSession('');
  if (isSignedOut(getState())) setState({ isGatewayReachable: state !== 'unreachable' });
}

/** Asks whether the gateway answers, when signed out and after each failed sign-in. Returns a function that stops this. */
export function followGatewayReach(store: StoreApi<AppState>): () => void {
  let hasAsked = false;
  const follow = () => {
    const state = store.getState();
    const isWanted = isSignedOut(state) && state.loginStage === null;
    if (isWanted && !hasAsked) void askGateway(store);
    hasAsked = isWanted;
    if (!isSignedOut(state) && state.isGatewayReachable !== null) store.setState({ isGatewayReachable: null });
  };
  follow();
  const stops = [store.subscribe(follow), policyBricks.subscribe(follow)];
  return () => {
    for (const stop of stops) stop();
  };
}
