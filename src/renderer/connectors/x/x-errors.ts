import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError } from '@vorn/client-core/transcript/tool-calls';
import { asNumber, asRecord, asText } from '../../references/outside-record';
import { oncePerCall } from '../once-per-call';

const X_ERROR_CODES = [
  'CONNECT_REQUIRED',
  'RATE_LIMITED',
  'TIER_REQUIRED',
  'BILLING',
  'FORBIDDEN',
  'NOT_FOUND',
  'BAD_REQUEST',
  'AUTH',
  'UNKNOWN',
] as const;

export interface XError {
  code: (typeof X_ERROR_CODES)[number];
  /** Empty when X gave no reason. */
  message: string;
  retryAfterSeconds?: number;
}

/** X reports its errors in the result of a call, which can count as a success. */
export const parseXError = oncePerCall(({ status, result }): XError | null => {
  if (status !== 'completed' || !result?.includes('"error"') || !result.includes('"code"')) return null;
  const error = asRecord(asRecord(parseJson(result))?.error);
  const code = X_ERROR_CODES.find((known) => known === error?.code);
  if (!code) return null;
  return { code, message: asText(error?.message) ?? '', retryAfterSeconds: asNumber(error?.retry_after_seconds) };
});

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null; // a text that only speaks of errors
  }
}

export const hasXError = (tc: ToolCallInfo) => parseXError(tc) !== null;

export const isCallError = (tc: ToolCallInfo) => isToolError(tc) || hasXError(tc);

export const xErrorMessage = (error: XError) => error.message || fixedText(error);

function fixedText({ code, retryAfterSeconds }: XError): string {
  switch (code) {
    case 'CONNECT_REQUIRED':
      return "X isn't connected — connect it in Integrations to use this.";
    case 'RATE_LIMITED':
      return `Rate limited by X — try again ${retryAfterSeconds ? `in ${retryAfterSeconds}s` : 'shortly'}.`;
    case 'TIER_REQUIRED':
      return 'This action needs a higher X API access tier.';
    case 'BILLING':
      return "X request failed — the account's pay-per-use credit is depleted.";
    case 'FORBIDDEN':
      return 'X refused this request (missing permission or scope).';
    case 'NOT_FOUND':
      return 'Not found on X — it may be deleted, protected, or never existed.';
    case 'BAD_REQUEST':
      return 'X rejected this request as malformed.';
    case 'AUTH':
      return 'Your X connection expired or was revoked — reconnect X in Integrations.';
    case 'UNKNOWN':
      return 'X request failed.';
  }
}
