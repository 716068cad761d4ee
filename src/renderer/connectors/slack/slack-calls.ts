import { mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { oncePerCall } from '../once-per-call';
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

// Every answer gets a card. One without messages or a person has a card that says so.
export const isSlackUserProfileCall = makeCardDetector('mcp_slack_get_user_profile', mcpStructured);
export const isSlackSearchCall = makeCardDetector('mcp_slack_search_messages', mcpStructured);
export const isSlackMessagesCall = makeCardDetector(
  new Set(['mcp_slack_read_channel', 'mcp_slack_read_thread']),
  mcpStructured,
);
