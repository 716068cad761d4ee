/*
 * Turns an error into a sentence in two steps: classifyDeviceFsError sorts it into a kind, then
 * kind and device pick the advice, since nobody can be sent to a worker to start or update
 * something there.
 */
import type { VDevice } from '@vorn/gateway-api/devices';
import { errorMessage } from '@vorn/gateway-api/http-error';
import { deviceLabelFor } from '@vorn/toolbox-protocol/device-display';
import { classifyDeviceFsError, LocalDispatchError } from '@vorn/toolbox-protocol/device-failure';
import { currentRuntime } from '../../store/session/running-session';

/** What happened and what to do, for any error that an operation on the device ends with. */
export function failureText(device: VDevice, error: unknown, unanswered: string): string {
  const name = deviceLabelFor(device);
  const isHere = device.deviceId === currentRuntime()?.store.getState().currentDeviceId;
  switch (classifyDeviceFsError(error)) {
    case 'offline':
      return device.isWorker || isHere // where it connects again by itself
        ? `${name} is offline. Try again in a moment.`
        : `${name} is offline. Start Vorn there, then try again.`;
    case 'unsupported':
      return device.isWorker
        ? `${name} is too old for this. Use another device.`
        : `Vorn on ${name} is too old for this. Update it there, then try again.`;
    case 'transient':
      // A local refusal brings its own text if it has one; for other errors the caller's
      // unanswered text goes along to errorMessage.
      if (error instanceof LocalDispatchError) return error.refusal ?? `${name} could not do this. Try again.`;
      return errorMessage(error, unanswered);
  }
}
