/*
 * Translates a device's answers into outcomes: `unavailable` takes the variant of an answer that
 * arrived, and `deviceFailure` takes what a call has thrown.
 */
import { isAbortError } from '@vorn/gateway-api/abort';
import { classifyDeviceFsError } from '@vorn/toolbox-protocol/device-failure';
import { logHttpError } from '../../gateway/log-http-error';
import type { FailureReason, Nothing, UnavailableReason } from '../outcomes';

const REASONS = {
  not_found: 'not-found',
  not_a_file: 'not-a-file',
  not_a_directory: 'not-a-directory',
  permission_denied: 'permission-denied',
  too_large: 'too-large',
} as const satisfies Record<string, UnavailableReason>;

/**
 * The parameter type admits only the keys of `REASONS`, so a caller's `default` branch stops
 * compiling when an answer gets a variant without an entry there.
 */
export const unavailable = (variant: keyof typeof REASONS): Nothing => ({
  kind: 'unavailable',
  reason: REASONS[variant],
});

/** Returns the outcome for an error of a call to a device, and logs the error unless it is expected. */
export function deviceFailure(error: unknown): Nothing {
  const reason = failureReason(error);
  // An aborted call isn't logged, but its caller still gets a failure.
  if (reason !== 'offline' && !isAbortError(error)) logHttpError('files', error);
  return { kind: 'failure', reason };
}

function failureReason(error: unknown): FailureReason {
  const failure = classifyDeviceFsError(error);
  return failure === 'transient' ? 'unreachable' : failure;
}
