/*
 * Checks the headers of X's cards in their states: while a call runs, once it has an answer, and
 * after it has failed. Each table pairs an answer with the expected words, and connectorCall makes
 * the call from it. Failures come in two forms, a call marked as an error and a refusal inside the
 * result, and both must read the same.
 */
import { expect, test } from 'vitest';
import { connectorCall } from '../sample-calls';
import { threadHeader, tweetHeader } from './tweet-cards';
import { listHeader } from './x-list-cards';
import { profileHeader } from './x-profile-card';

type Answer = Partial<Parameters<typeof connectorCall>[0]>;

const running = { status: 'running' } as const;
const failed = { isError: true };
const refused = { result: '{"error":{"code":"AUTH"}}' };
const ada = { id: '1', username: 'ada', name: 'Ada' };
const tweet = { id: '10', text: 'Hello' };
/**
 * The tweet names no author, so the only user of the answer is taken as its author.
 */
const ofAda = { structured: { data: tweet, includes: { users: [ada] } } };

// An id is used only if it is a string, so 7 as a number gives "Loading tweet". Once the author is
// known, the handle replaces the id.
test.each<[Answer, string, string]>([
  [{ ...running, args: { tweet_id: '7' } }, 'Loading tweet 7', 'Posting tweet'],
  [{ ...running, args: { tweet_id: 7 } }, 'Loading tweet', 'Posting tweet'],
  [{ ...ofAda, args: { tweet_id: '7' } }, "Loaded @ada's tweet", 'Posted tweet'],
  [{ structured: {}, args: { tweet_id: '7' } }, 'Loaded tweet 7', 'Posted tweet'],
  [failed, 'Tweet failed', 'Post failed'],
  [refused, 'Tweet failed', 'Post failed'],
])('a tweet with %j is headed "%s" or "%s"', (answer, read, posted) => {
  // The second argument picks the words for posting. The tool's name stays the same, so it can't
  // be what makes the difference.
  const tc = connectorCall({ tool: 'mcp_x_get_tweet', ...answer });
  expect([tweetHeader(tc, false), tweetHeader(tc, true)]).toEqual([read, posted]);
});

// The count comes from the parsed list and decides between "tweet" and "tweets"; an answer without
// tweets counts as 0.
test.each<[Answer, string]>([
  [running, 'Posting thread'],
  [{ structured: { data: [tweet] } }, 'Posted thread (1 tweet)'],
  [{ structured: { data: [tweet, tweet] } }, 'Posted thread (2 tweets)'],
  [{ structured: {} }, 'Posted thread (0 tweets)'],
  [refused, 'Thread failed'],
])('a thread with %j is headed "%s"', (answer, header) =>
  expect(threadHeader(connectorCall({ tool: 'mcp_x_post_thread', ...answer }))).toBe(header),
);

test.each<[Answer, string, string]>([
  [running, 'Loading your profile', 'Loading profile'],
  [{ structured: { data: ada } }, 'Your profile', 'Loaded @ada'],
  [{ structured: {} }, 'Your profile', 'Loaded profile'],
  [failed, 'Profile failed', 'Profile failed'],
])('a profile with %j is headed "%s" or "%s"', (answer, own, other) => {
  // Here the tool's name makes the difference: one's own profile never shows the handle, even when
  // the answer has it.
  expect(profileHeader(connectorCall({ tool: 'mcp_x_get_me', ...answer }))).toBe(own);
  expect(profileHeader(connectorCall({ tool: 'mcp_x_get_user', ...answer }))).toBe(other);
});

// The arguments describe the list. A user that isn't a string is ignored, as in "user posts".
test.each([
  ['search_tweets', { query: 'ferry' }, 'search: ferry'],
  ['search_tweets', { query: '' }, 'search'],
  ['get_user_timeline', { user: '@ada' }, "@ada's posts"],
  ['get_user_timeline', { user: ['ada'] }, 'user posts'],
  ['get_my_timeline', {}, 'your timeline'],
  ['get_my_notifications', {}, 'your mentions'],
  ['get_my_followers', {}, 'your followers'],
  ['get_user_following', { user: '@ada' }, '@ada follows'],
  ['get_user_following', {}, 'following'],
  ['get_tweet_engagers', {}, 'engagers'],
])('%s with %j lists "%s"', (tool, args, description) => {
  const call = { tool: `mcp_x_${tool}`, args };
  expect(listHeader([connectorCall({ ...call, ...running })], 'tweet', 0, false)).toBe(`Loading ${description}`);
  // A count of 1 takes the singular, and the plus sign stands for more results than were loaded.
  expect(listHeader([connectorCall(call)], 'user', 1, true)).toBe(`1+ user (${description})`);
});

test('a run is headed by what all its calls found, and has failed when all have', () => {
  // The answers must stay in the order of the four names.
  const [ran, runs, refusal, failure] = [{}, running, refused, failed].map((answer) =>
    connectorCall({ tool: 'mcp_x_search_tweets', ...answer }),
  );
  // Under noUncheckedIndexedAccess the four may be undefined, and this check narrows them.
  if (!ran || !runs || !refusal || !failure) throw new Error('A call is missing.');
  // A running call outweighs a refused one, and the 3 found so far are not mentioned until the run
  // has ended.
  expect(listHeader([refusal, runs], 'tweet', 3, false)).toBe('Loading tweets (2 queries)');
  // One call that succeeded is enough for the run to count as loaded, though the refused one is
  // still among the 2 queries.
  expect(listHeader([refusal, ran], 'tweet', 2, false)).toBe('2 tweets (2 queries)');
  expect(listHeader([refusal, failure], 'tweet', 0, false)).toBe('Tweets failed');
  expect(listHeader([refusal], 'user', 0, false)).toBe('Users failed');
});
