import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError } from '@vorn/client-core/feed/tool-call-state';
import { parseJson } from '@vorn/gateway-api/http-error';
import { asRecord } from '../../references/outside-record';
import { oncePerCall } from '../once-per-call';
import { errorReader, type ServiceError } from '../slack-and-x-errors';

const readError = errorReader('X', {
  TIER_REQUIRED: 'This action needs a higher X API access tier.',
  BILLING: "X request failed — the account's pay-per-use credit is depleted.",
  NOT_FOUND: 'Not found on X — it may be deleted, protected, or never existed.',
});

/** The message for calls that don't say what went wrong. */
export const REQUEST_FAILED = 'X request failed.';

/** X reports its errors in the result of a call, which can count as a success. */
export const parseXError = oncePerCall(({ status, result }) => {
  if (status !== 'completed' || !result?.includes('"error"') || !result.includes('"code"')) return null;
  return readError(asRecord(parseJson(result))?.error);
});

export const hasXError = (tc: ToolCallInfo) => parseXError(tc) !== null;

export const isCallError = (tc: ToolCallInfo) => isToolError(tc) || hasXError(tc);

export const xErrorMessage = ({ message, sentence }: ServiceError) => message || sentence;
