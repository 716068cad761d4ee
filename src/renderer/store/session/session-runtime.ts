import type { StorePorts } from '@vorn/client-core/store/store-context';
import { createVornStore } from '@vorn/client-core/store/vorn-store';
import type { SessionCredential } from '../gateway/session-credential';
import type { SessionStore } from './session-state';

export type SessionRuntime = ReturnType<typeof createSessionRuntime>;

let runtimeCount = 0;

/** One signed-in session, from its start to its end: its store, and the sockets that keep it up to date. */
export function createSessionRuntime({
  token,
  ports,
}: {
  token: Pick<SessionCredential, 'subscribe'>;
  ports: StorePorts;
}) {
  const store: SessionStore = createVornStore(ports);
  let isWanted = false;

  const stopFollowingToken = token.subscribe((next) => {
    if (next !== null && isWanted) store.getState().rearmTransport();
  });

  const suspend = () => {
    isWanted = false;
    store.getState().suspendTransport();
  };

  runtimeCount += 1;
  return {
    /** A new id for each session. Screens use it as their key, and are therefore mounted anew. */
    id: `session-${runtimeCount}`,
    store,
    /** For requests that screens make themselves, since no store keeps the answer. */
    http: ports.http,
    /** Closes the sockets until `resume`. */
    suspend,
    resume() {
      isWanted = true;
      store.getState().resumeTransport();
    },
    /** Loads what the first screen shows. Never rejects: each request reports its own failure. */
    boot: () => store.getState().boot(),
    /** Ends the session for good. */
    dispose() {
      suspend();
      stopFollowingToken();
      store.getState().dispose();
    },
  };
}
