import { currentRuntime } from '../session/running-session';

let ownId: string | null = null;

/**
 * Returns null for this machine, whether it is named by its id or not. Each of its files then has one name only: the
 * main process can watch it, and all views share what is typed.
 */
export function deviceOrHere(deviceId: string | null | undefined): string | null {
  // Remembers the id, since unsaved text outlives a session that has run out.
  ownId = currentRuntime()?.store.getState().currentDeviceId ?? ownId;
  return deviceId && deviceId !== ownId ? deviceId : null;
}
