import { currentRuntime } from '../session/running-session';

let ownId: string | null = null;

/**
 * Null for this machine, whichever way it is named. So its files have one name, with which the main process can watch
 * them, and one buffer for what is typed.
 */
export function deviceOrHere(deviceId: string | null | undefined): string | null {
  // What is not saved yet outlives a session that has run out.
  ownId = currentRuntime()?.store.getState().currentDeviceId ?? ownId;
  return deviceId && deviceId !== ownId ? deviceId : null;
}
