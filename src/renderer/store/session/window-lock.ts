import { isClientBelowMin } from '@vorn/gateway-api/client-version';
import { type ClientLockout, onAccountDisabled, onClientRetired } from '@vorn/gateway-api/lockout-signals';
import { createStore } from 'zustand/vanilla';

export interface PolicyBricks {
  clientLockout: ClientLockout | null;
  accountDisabled: boolean;
  noteClientRetired(lockout: ClientLockout): void;
  /** The lowest version that the gateway accepts. */
  noteBuildFloor(minVersion: string | null): void;
  noteAccountDisabled(): void;
  clear(): void;
}

export type Brick = 'clientRetired' | 'accountDisabled';

/** What locks the whole window, whoever is signed in: the gateway refuses this version, or this account. */
export function createPolicyBricks(clientVersion: string) {
  const store = createStore<PolicyBricks>()((set, get) => ({
    clientLockout: null,
    accountDisabled: false,
    noteClientRetired({ minVersion, currentVersion }) {
      const { clientLockout } = get();
      // A socket that is closed for this reason names no minimum version. A later refusal may name one.
      if (clientLockout && (clientLockout.minVersion || !minVersion)) return;
      set({ clientLockout: { minVersion, currentVersion: currentVersion ?? clientVersion } });
    },
    noteBuildFloor(minVersion) {
      if (!isClientBelowMin(clientVersion, minVersion)) return;
      get().noteClientRetired({ minVersion, currentVersion: clientVersion });
    },
    noteAccountDisabled: () => set({ accountDisabled: true }),
    clear: () => set({ clientLockout: null, accountDisabled: false }),
  }));

  onClientRetired((lockout) => store.getState().noteClientRetired(lockout));
  onAccountDisabled(() => store.getState().noteAccountDisabled());

  return {
    ...store,
    /** Calls the listener when the window locks, once for each reason. Returns a function that removes it. */
    onBrick: (listener: (brick: Brick) => void) =>
      store.subscribe((now, before) => {
        if (now.clientLockout && !before.clientLockout) listener('clientRetired');
        if (now.accountDisabled && !before.accountDisabled) listener('accountDisabled');
      }),
  };
}

export const policyBricks = createPolicyBricks(__VORN_CLIENT_VERSION__);

/** Whether the window is locked, which hides everything else. */
export function isWindowLocked() {
  const { clientLockout, accountDisabled } = policyBricks.getState();
  return clientLockout !== null || accountDisabled;
}
