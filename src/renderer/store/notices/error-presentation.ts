import { ErrorCode, errorCodeCopy, errorMessage, HttpError } from '@vorn/gateway-api/http-error';

/** Errors that get no toast, since the sign-in and the notice about the quota tell of them. */
const SUPPRESSED = new Set<string | null>([ErrorCode.Unauthorized, ErrorCode.QuotaExhausted]);

/** Returns the text about a failure for the user, or null if they need not be told. */
export function presentError(error: unknown, fallback: string): string | null {
  const code = error instanceof HttpError ? error.code : null;
  if (SUPPRESSED.has(code)) return null;
  return errorCodeCopy(code) ?? errorMessage(error, fallback);
}
