/*
 * Holds failures of services at two levels. In `reportedErrors`, the error sits inside the result
 * of a call: as plain text, as an `error` object in structured metadata, or as such an object in
 * JSON text without metadata. The other two are bare answers whose outcome is itself an error;
 * they name no tool, so they can be combined with any list of calls.
 */
import type { PlayedCall } from '../played-calls';
import type { ToolAnswer } from '../tools';
import { ask, askInVain } from './answer';

/** Calls that succeed, but whose results report an error. Services do this in three ways. */
export const reportedErrors: readonly PlayedCall[] = [
  askInVain(
    'github_pull_request_read',
    { method: 'get', owner: 'example', repo: 'trail-map', pullNumber: 4711 },
    'MCP tool reported error: failed to get pull request: GET https://api.example.com/repos/example/trail-map/pulls/4711: 404 Not Found []',
  ),
  askInVain(
    'github_search_pull_requests',
    { query: 'goats' },
    'Invalid arguments for mcp_github_search_pull_requests: goats are no pull requests.\nSee the documentation.',
  ),
  ask('slack_read_channel', { channel_id: 'C0HUTS' }, { error: { code: 'AUTH', message: 'token_revoked' } }),
  ask(
    'slack_search_messages',
    { query: 'snow' },
    { error: { code: 'RATE_LIMITED', message: '', retry_after_seconds: 30 } },
  ),
  ask('slack_get_user_profile', { user_id: 'U0GOAT' }, { error: { code: 'NOT_FOUND', message: 'user_not_found' } }),
  askInVain('x_get_tweet', { tweet_id: '1' }, '{"error":{"code":"NOT_FOUND"}}'),
  askInVain('x_search_tweets', { query: 'snow' }, '{"error":{"code":"RATE_LIMITED","retry_after_seconds":30}}'),
  askInVain('x_post_tweet', { text: 'Snow!' }, '{"error":{"code":"BILLING","message":"There is no credit left."}}'),
];

/**
 * Has a text of its own to show, in contrast to the next one.
 */
export const outright: ToolAnswer = { outcome: 'error', text: 'The service did not answer within 30 seconds.' };
/** A failure without a message. Clients then use their own words. */
export const withoutWords: ToolAnswer = { outcome: 'error', text: '' };
