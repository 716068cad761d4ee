import { type Clock, systemClock } from '@vorn/gateway-api/clock';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import { fetchSession } from '../session/fetch-session';
import { isWindowLocked, policyBricks } from '../session/policy-bricks';
import { selectStage } from './stage';

const RETRY_MS = 10_000;

const isSignedOut = ({ isAuthenticated }: AppState) => isAuthenticated === false && !isWindowLocked();

/** Asks whether the gateway answers, for a user who is signed out. */
export async function askGateway({ getState, setState }: StoreApi<AppState>) {
  // The gateway refuses a call without a token. That is an answer, too.
  const { state } = await fetchSession('');
  if (isSignedOut(getState())) setState({ isGatewayReachable: state !== 'unreachable' });
}

/** Tries again for a user who is signed out only because the gateway was out of reach. */
export async function retrySignIn(store: StoreApi<AppState>) {
  await store.getState().checkAuth();
  await askGateway(store);
}

/**
 * Asks whether the gateway answers, when signed out and after each failed sign-in, and again and again while it doesn't.
 * Returns a function that stops this.
 */
export function followGatewayReach(store: StoreApi<AppState>, clock: Clock = systemClock): () => void {
  let hasAsked = false;
  let cancelRetry: (() => void) | null = null;
  const isUnreachable = () => selectStage(store.getState(), policyBricks.getState()) === 'unreachable';
  const retry = async () => {
    try {
      // By now, the user may have signed in, or be doing so.
      if (isUnreachable()) await retrySignIn(store);
    } finally {
      cancelRetry = null;
      follow();
    }
  };
  const follow = () => {
    const state = store.getState();
    const isWanted = isSignedOut(state) && state.loginStage === null;
    if (isWanted && !hasAsked) void askGateway(store);
    hasAsked = isWanted;
    if (!isSignedOut(state) && state.isGatewayReachable !== null) store.setState({ isGatewayReachable: null });
    if (isUnreachable()) cancelRetry ??= clock.after(RETRY_MS, () => void retry());
  };
  follow();
  const stops = [store.subscribe(follow), policyBricks.subscribe(follow)];
  return () => {
    cancelRetry?.();
    for (const stop of stops) stop();
  };
}
