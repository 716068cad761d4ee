import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { oncePerCall } from '../once-per-call';
import { errorReader, type ServiceError } from '../service-error';
import { fromProfile, parseHit, parseMessage, recordsIn, shortStr } from './slack-records';

/** Returns messages of a channel or thread; null when the answer has no list of messages. */
export const parseMessageSegment = oncePerCall((call) => {
  const { messages, channel_name, is_thread } = mcpStructured(call) ?? {};
  if (!Array.isArray(messages)) return null;
  return {
    messages: recordsIn(messages, parseMessage),
    channelName: shortStr(channel_name),
    isThread: is_thread === true,
  };
});

/** Returns what a search found; null when the answer has no list. */
export const parseSearch = oncePerCall((call) => {
  const { results, query } = mcpStructured(call) ?? {};
  return Array.isArray(results) ? { query: shortStr(query) ?? '', hits: recordsIn(results, parseHit) } : null;
});

export const parseUserProfile = oncePerCall((call) => fromProfile(mcpStructured(call) ?? {}));

const readError = errorReader('Slack', {
  NOT_FOUND: 'Not found on Slack — the user, channel, or message may not exist or be inaccessible.',
});

/** The message for calls that don't say what went wrong. */
export const REQUEST_FAILED = 'Slack request failed.';

/** Returns the error that Slack reported in the result of a completed call. */
export const parseSlackError = (call: ToolCallInfo) =>
  call.status === 'completed' ? readError(mcpStructured(call)?.error) : null;

/** Returns our own words for an error, since Slack's are for programmers. Only an unknown error shows those. */
export const slackErrorMessage = ({ code, message, sentence }: ServiceError) =>
  (code === 'UNKNOWN' && message) || sentence;

// Every answer gets a card. One without messages or a person has a card that says so.
export const isSlackUserProfileCall = makeCardDetector('mcp_slack_get_user_profile', mcpStructured);
export const isSlackSearchCall = makeCardDetector('mcp_slack_search_messages', mcpStructured);
export const isSlackMessagesCall = makeCardDetector(
  new Set(['mcp_slack_read_channel', 'mcp_slack_read_thread']),
  mcpStructured,
);
