/*
 * Turns whatever error a blob request ended with into one of four reasons, and a reason into a
 * failure object with the text to show.
 */
import { HttpError } from './http-error';

/** The text that is shown in place of an attachment that can't be shown. */
export const FAILURE_LABELS = {
  'not-found': 'attachment not found',
  unauthorized: 'no access to this attachment',
  'rate-limited': 'rate limited, try again shortly',
  unavailable: 'attachment unavailable',
} as const;
export type BlobFailureReason = keyof typeof FAILURE_LABELS;

export function failed(reason: BlobFailureReason) {
  return { kind: 'failure' as const, reason, label: FAILURE_LABELS[reason] };
}

export function blobFailureFromError(error: unknown): BlobFailureReason {
  // Without an `HttpError` there is no status to go by, as when the network fails.
  if (!(error instanceof HttpError)) return 'unavailable';
  switch (error.status) {
    case 404:
      return 'not-found';
    case 401:
    case 403:
      return 'unauthorized';
    case 429:
      return 'rate-limited';
    default:
      return 'unavailable';
  }
}
