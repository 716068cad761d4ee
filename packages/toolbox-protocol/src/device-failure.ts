import { ErrorCode, isErrorCode } from '@vorn/gateway-api/http-error';

/** Transient: the same operation may succeed later. */
type DeviceFailure = 'offline' | 'unsupported' | 'transient';

/** The operation failed before it reached the gateway. */
export class LocalDispatchError extends Error {
  override readonly name = 'LocalDispatchError';

  constructor(
    readonly failure: Exclude<DeviceFailure, 'offline'>,
    message: string,
    /** The toolbox's own message for the user, when it refused. */
    readonly refusal: string | null = null,
  ) {
    super(message);
  }
}

/** Classifies any error with which a device operation ends. */
export function classifyDeviceFsError(error: unknown): DeviceFailure {
  if (error instanceof LocalDispatchError) return error.failure;
  if (isErrorCode(error, ErrorCode.DeviceOffline)) return 'offline';
  if (isErrorCode(error, ErrorCode.OperationUnsupported)) return 'unsupported';
  return 'transient';
}
