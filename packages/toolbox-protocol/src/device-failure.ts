import { ErrorCode, isErrorCode } from '@vorn/gateway-api/http-error';

/** Transient: the same operation may succeed later. */
type DeviceFailure = 'offline' | 'unsupported' | 'transient';

/** It failed before it came to the gateway. */
export class LocalDispatchError extends Error {
  override readonly name = 'LocalDispatchError';

  constructor(
    readonly failure: Exclude<DeviceFailure, 'offline'>,
    message: string,
    /** The toolbox's own words for the user, when it would not do it. */
    readonly refusal: string | null = null,
  ) {
    super(message);
  }
}

/** What to make of any error that a device operation ends with. */
export function classifyDeviceFsError(error: unknown): DeviceFailure {
  if (error instanceof LocalDispatchError) return error.failure;
  if (isErrorCode(error, ErrorCode.DeviceOffline)) return 'offline';
  if (isErrorCode(error, ErrorCode.OperationUnsupported)) return 'unsupported';
  return 'transient';
}
