import { type Clock, systemClock } from '@vorn/gateway-api/clock';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import { policyBricks } from '../session/window-lock';
import { selectStage } from './stage';

const RETRY_MS = 10_000;

/**
 * Signs people in once the gateway answers, if they are signed out only because it was out of reach. Returns a function
 * that stops this.
 */
export function followGatewayReach(store: StoreApi<AppState>, clock: Clock = systemClock): () => void {
  let cancelRetry: (() => void) | null = null;
  const isUnreachable = () => selectStage(store.getState(), policyBricks.getState()) === 'unreachable';
  const retry = async () => {
    try {
      // By now, the user may have signed in, or be doing so.
      if (isUnreachable()) await store.getState().checkAuth();
    } finally {
      cancelRetry = null;
      follow();
    }
  };
  const follow = () => {
    if (isUnreachable()) cancelRetry ??= clock.after(RETRY_MS, () => void retry());
  };
  const stop = store.subscribe(follow);
  return () => {
    cancelRetry?.();
    stop();
  };
}
