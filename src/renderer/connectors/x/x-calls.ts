/*
 * Tells from the name of the called tool which of X's cards a call belongs to. The detectors hand
 * a name, a set of names or a test to makeCardDetector, together with the readers for structured
 * answers and errors. The two tests rest on functions that also say which of two related tools was
 * called.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { callToolName, mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { hasXError } from './x-errors';

const LIST_TOOLS: ReadonlySet<string> = new Set([
  'mcp_x_search_tweets',
  'mcp_x_get_user_timeline',
  'mcp_x_get_my_timeline',
  'mcp_x_get_my_notifications',
]);
const USER_LIST_TOOLS: ReadonlySet<string> = new Set([
  'mcp_x_get_my_followers',
  'mcp_x_get_user_following',
  'mcp_x_get_tweet_engagers',
]);

/** Every answer gets a card. One without a tweet has a card that says so. */
const detect = (claims: string | ReadonlySet<string> | ((tc: ToolCallInfo) => boolean)) =>
  makeCardDetector(claims, mcpStructured, hasXError);

export const isXTweetCardCall = detect('mcp_x_get_tweet');
/**
 * Claims both profile tools by testing for a name that is not null, so a tool added to
 * profileToolName is claimed here too.
 */
export const isXUserProfileCall = detect((tc) => profileToolName(tc) !== null);
export const isXPostCall = detect((tc) => postToolName(tc) !== null);
export const isXTweetListCall = detect(LIST_TOOLS);
export const isXUserListCall = detect(USER_LIST_TOOLS);

export function postToolName(tc: ToolCallInfo): 'post_tweet' | 'post_thread' | null {
  const name = callToolName(tc);
  if (name === 'mcp_x_post_tweet') return 'post_tweet';
  return name === 'mcp_x_post_thread' ? 'post_thread' : null;
}

export function profileToolName(tc: ToolCallInfo): 'get_me' | 'get_user' | null {
  const name = callToolName(tc);
  if (name === 'mcp_x_get_me') return 'get_me';
  return name === 'mcp_x_get_user' ? 'get_user' : null;
}
