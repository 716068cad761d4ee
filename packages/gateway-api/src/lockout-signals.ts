/** The gateway refuses this version of the client, or this account, for good: the whole application locks. */

export interface ClientLockout {
  minVersion: string | null;
  currentVersion: string | null;
}

// One handler each, which the page installs at start. The main process installs none and shows no lock-out.
let clientRetiredHandler: ((lockout: ClientLockout) => void) | null = null;
let accountDisabledHandler: (() => void) | null = null;

export function onClientRetired(handler: (lockout: ClientLockout) => void) {
  clientRetiredHandler = handler;
}

export function onAccountDisabled(handler: () => void) {
  accountDisabledHandler = handler;
}

/** `details` are those of the gateway's error; a socket that closes for this reason has none. */
export function notifyClientRetired(details?: Record<string, unknown> | null) {
  clientRetiredHandler?.({
    minVersion: textOrNull(details?.min_version),
    currentVersion: textOrNull(details?.current_version),
  });
}

export function notifyAccountDisabled() {
  accountDisabledHandler?.();
}

function textOrNull(value: unknown) {
  return typeof value === 'string' ? value : null;
}
