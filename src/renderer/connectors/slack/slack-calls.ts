import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { oncePerCall } from '../once-per-call';
import { errorReader, type ServiceError } from '../service-error';
import { fromProfile, listOf, parseHit, parseMessage, shortStr } from './slack-records';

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

const readError = errorReader('Slack', {
  NOT_FOUND: 'Not found on Slack — the user, channel, or message may not exist or be inaccessible.',
});

/** For calls that don't say what went wrong. */
export const REQUEST_FAILED = 'Slack request failed.';

/** What went wrong within a call that has completed, also one that did not fail as a call. */
export const parseSlackError = (call: ToolCallInfo) =>
  call.status === 'completed' ? readError(mcpStructured(call)?.error) : null;

/** Our words come first: Slack's are for programmers. */
export const slackErrorMessage = ({ code, message, sentence }: ServiceError) =>
  (code === 'UNKNOWN' && message) || sentence;

// Any answer gets a card: one without messages or a person says that there are none.
export const isSlackUserProfileCall = makeCardDetector('mcp_slack_get_user_profile', mcpStructured);
export const isSlackSearchCall = makeCardDetector('mcp_slack_search_messages', mcpStructured);
export const isSlackMessagesCall = makeCardDetector(
  new Set(['mcp_slack_read_channel', 'mcp_slack_read_thread']),
  mcpStructured,
);
