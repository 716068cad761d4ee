import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { hasMcpStructured, mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { oncePerCall } from '../once-per-call';
import { finite, fromProfile, isRecord, listOf, parseHit, parseMessage, shortStr, str } from './slack-records';

/** Part of a channel, or a thread; null when the answer has no list of messages. */
export const parseMessageSegment = oncePerCall((call) => {
  const { messages, channel_name, is_thread } = mcpStructured(call) ?? {};
  if (!Array.isArray(messages)) return null;
  return {
    messages: listOf(messages, parseMessage),
    channelName: shortStr(channel_name),
    isThread: is_thread === true,
  };
});

/** What a search found; null when the answer has no list. */
export const parseSearch = oncePerCall((call) => {
  const { results, query } = mcpStructured(call) ?? {};
  return Array.isArray(results) ? { query: shortStr(query) ?? '', hits: listOf(results, parseHit) } : null;
});

export const parseUserProfile = oncePerCall((call) => fromProfile(mcpStructured(call) ?? {}));

/** For people. */
const SLACK_ERROR_CODES = {
  CONNECT_REQUIRED: "Slack isn't connected — connect it in Integrations to use this.",
  AUTH: 'Your Slack connection expired or was revoked — reconnect Slack in Integrations.',
  RATE_LIMITED: 'Rate limited by Slack — try again shortly.',
  FORBIDDEN: 'Slack refused this request (missing permission or scope).',
  NOT_FOUND: 'Not found on Slack — the user, channel, or message may not exist or be inaccessible.',
  BAD_REQUEST: 'Slack rejected this request as malformed.',
  UNKNOWN: 'Slack request failed.',
};

export const REQUEST_FAILED = SLACK_ERROR_CODES.UNKNOWN;

interface SlackError {
  code: keyof typeof SLACK_ERROR_CODES;
  /** The connector's own words. */
  message: string | null;
  retryAfterSeconds: number | null;
}

const isErrorCode = (code: unknown): code is SlackError['code'] =>
  typeof code === 'string' && Object.hasOwn(SLACK_ERROR_CODES, code);

/** What went wrong within a call that has completed, also one that did not fail as a call. */
export function parseSlackError(call: ToolCallInfo): SlackError | null {
  const error = mcpStructured(call)?.error;
  if (call.status !== 'completed' || !isRecord(error) || !isErrorCode(error.code)) return null;
  return { code: error.code, message: str(error.message), retryAfterSeconds: finite(error.retry_after_seconds) };
}

export function slackErrorMessage({ code, message, retryAfterSeconds }: SlackError): string {
  if (code === 'RATE_LIMITED' && retryAfterSeconds)
    return `Rate limited by Slack — try again in ${retryAfterSeconds}s.`;
  return (code === 'UNKNOWN' && message) || SLACK_ERROR_CODES[code];
}

export const isSlackUserProfileCall = makeCardDetector(
  'mcp_slack_get_user_profile',
  parseUserProfile,
  hasMcpStructured,
);
export const isSlackSearchCall = makeCardDetector('mcp_slack_search_messages', parseSearch, hasMcpStructured);
export const isSlackMessagesCall = makeCardDetector(
  new Set(['mcp_slack_read_channel', 'mcp_slack_read_thread']),
  parseMessageSegment,
  hasMcpStructured,
);
