import { ErrorCode, errorCodeCopy, errorMessage, HttpError } from '@vorn/gateway-api/http-error';

/** The sign-in and the notice of a used-up quota tell of these by themselves. */
const SUPPRESSED = new Set<string | null>([ErrorCode.Unauthorized, ErrorCode.QuotaExhausted]);

/** What to tell the user of a failure; null: nothing. */
export function presentError(error: unknown, fallback: string): string | null {
  const code = error instanceof HttpError ? error.code : null;
  if (SUPPRESSED.has(code)) return null;
  return errorCodeCopy(code) ?? errorMessage(error, fallback);
}
