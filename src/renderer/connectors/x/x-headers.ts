import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { anyRunning, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { counted } from '@vorn/client-core/text/counted';
import { asText } from '../../references/outside-record';
import { callArgs, callToolName } from '../../tools/connector-calls';
import { parseTweetDetail, parseTweetList } from './tweet-records';
import { parseUserDetail } from './user-records';
import { profileToolName } from './x-calls';
import { isCallError } from './x-errors';

// The texts of the cards' headers.

export function tweetHeader(tc: ToolCallInfo, posted: boolean): string {
  if (isCallError(tc)) return posted ? 'Post failed' : 'Tweet failed';
  if (posted) return isToolRunning(tc) ? 'Posting tweet' : 'Posted tweet';
  const author = parseTweetDetail(tc)?.author;
  const id = asText(callArgs(tc).tweet_id);
  return `${isToolRunning(tc) ? 'Loading' : 'Loaded'} ${author ? `@${author.username}'s tweet` : id ? `tweet ${id}` : 'tweet'}`;
}

export function threadHeader(tc: ToolCallInfo): string {
  if (isCallError(tc)) return 'Thread failed';
  if (isToolRunning(tc)) return 'Posting thread';
  return `Posted thread (${counted(parseTweetList(tc)?.tweets.length ?? 0, 'tweet')})`;
}

export function profileHeader(tc: ToolCallInfo): string {
  const isRunning = isToolRunning(tc);
  if (isCallError(tc)) return 'Profile failed';
  if (profileToolName(tc) === 'get_me') return isRunning ? 'Loading your profile' : 'Your profile';
  const user = parseUserDetail(tc);
  return `${isRunning ? 'Loading' : 'Loaded'} ${user ? `@${user.username}` : 'profile'}`;
}

/** Returns the header for calls that list tweets or people. */
export function listHeader(
  tcs: readonly ToolCallInfo[],
  noun: 'tweet' | 'user',
  count: number,
  hasMore: boolean,
): string {
  const [only] = tcs.length === 1 ? tcs : [];
  const queries = `${tcs.length} queries`;
  if (anyRunning(tcs)) return `Loading ${only ? describeCall(only, noun) : `${noun}s (${queries})`}`;
  if (tcs.every(isCallError)) return noun === 'tweet' ? 'Tweets failed' : 'Users failed';
  return `${count}${hasMore ? '+' : ''} ${noun}${count === 1 ? '' : 's'} (${only ? describeCall(only, noun) : queries})`;
}

/** Returns what a call lists, like "search: tides". */
function describeCall(tc: ToolCallInfo, noun: string): string {
  const { query, user } = callArgs(tc);
  const name = asText(user)?.replace(/^@/, '');
  switch (callToolName(tc)) {
    case 'mcp_x_search_tweets':
      return asText(query) ? `search: ${query}` : 'search';
    case 'mcp_x_get_user_timeline':
      return name ? `@${name}'s posts` : 'user posts';
    case 'mcp_x_get_my_timeline':
      return 'your timeline';
    case 'mcp_x_get_my_notifications':
      return 'your mentions';
    case 'mcp_x_get_my_followers':
      return 'your followers';
    case 'mcp_x_get_user_following':
      return name ? `@${name} follows` : 'following';
    case 'mcp_x_get_tweet_engagers':
      return 'engagers';
    default:
      return `${noun}s`;
  }
}
