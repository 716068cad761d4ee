import { classifyDeviceFsError } from '@vorn/toolbox-protocol/device-failure';
import { presentError } from '../notices/error-presentation';

/** Says why a file could not be saved, in the device's own words if it has any, and what to do. */
export function saveFailureCopy(error: unknown): string {
  const isOffline = classifyDeviceFsError(error) === 'offline';
  const reason = isOffline ? 'The device is offline.' : presentError(error, "The device didn't answer.");
  return `${reason ?? ''} What you typed is still here. Save again once this is solved.`.trimStart();
}
