/*
 * Checks how raw answers of X's tools become tweets, people, error messages and links, and which
 * card claims a call. The answers are built with connectorCall and go through the real parsers, so
 * each expectation covers the path from the structured answer to the finished value. Much of the
 * input is malformed on purpose: wrong types, duplicate ids and dangling references must be
 * dropped without losing the rest.
 */
import { expect, test } from 'vitest';
import { connectorCall } from '../sample-calls';
import {
  isXPostCall,
  isXTweetCardCall,
  isXTweetListCall,
  isXUserListCall,
  isXUserProfileCall,
  parseTweetDetail,
  parseTweetList,
  parseUserDetail,
  parseUserList,
} from './x-answers';
import { parseXError, xErrorMessage } from './x-errors';
import { cashtagUrl, followUrl, hashtagUrl, intentLike, intentRetweet, profileUrl, tweetUrl } from './x-links';

/**
 * The parsers tested with this read only the structured part, so the same tool name serves for
 * tweets and people alike.
 */
const answer = (structured: Record<string, unknown>) => connectorCall({ tool: 'mcp_x_get_tweet', structured });

const ada = { id: '1', username: 'adaberg', name: 'Ada Berg' };
/**
 * The kind "none" must vanish from the result, while verified stays true because of the flag
 * itself.
 */
const ben = { id: '2', username: 'benaalto', name: 'Ben Aalto', verified: true, verified_type: 'none' };
const hello = { id: '10', text: 'Hello' };

test('a tweet comes with its author, pictures and counts, what it quotes and what it answers', () => {
  // The height is a string, so the parsed picture has a width but no height.
  const pier = { media_key: 'm1', preview_image_url: 'https://pic.example/pier', width: 4, height: '3' };
  // Of the counts only like_count survives, since neither a string nor an infinite number is
  // taken. Of the four media keys only "m1" leads to a picture: one is unknown, one has no address
  // and one is not a string.
  const data = {
    ...hello,
    author_id: '2',
    created_at: '2026-05-21T14:41:00Z',
    public_metrics: { like_count: 3, reply_count: '4', impression_count: Number.POSITIVE_INFINITY },
    attachments: { media_keys: ['m1', 'missing', 'empty', 7] },
    referenced_tweets: [
      { type: 'quoted', id: '11' },
      { type: 'replied_to', id: '12' },
    ],
  };
  // Ben and the pier appear twice. The first Ben must win, but the last pier, so neither "Somebody
  // else" nor the old preview may show up. Author "9" is not among the users, which leaves tweet
  // 12 without an author.
  const includes = {
    users: [ada, ben, { ...ben, name: 'Somebody else' }, null],
    tweets: [
      { id: '11', text: 'Quoted', author_id: '1', public_metrics: { like_count: 1 } },
      { id: '12', text: 'You &amp; I &lt;3', author_id: '9', referenced_tweets: [{ type: 'quoted', id: '11' }] },
    ],
    media: [
      { ...pier, url: 5, preview_image_url: 'https://pic.example/old' },
      pier,
      { media_key: 'empty' },
      { width: 7 },
    ],
  };
  // A quoted tweet carries no metrics, although its record has a like_count.
  const quoted = { id: '11', text: 'Quoted', author: { ...ada, verified: false } };
  // Members that are undefined can be left out here, because toEqual ignores them.
  const tweet = {
    ...hello,
    createdAt: '2026-05-21T14:41:00Z',
    author: { id: '2', username: 'benaalto', name: 'Ben Aalto', verified: true },
    media: [{ previewImageUrl: 'https://pic.example/pier', width: 4 }],
    metrics: { like_count: 3 },
    quoted,
  };
  // The answered tweet is built in full, so it brings along the tweet that it quotes itself.
  expect(parseTweetDetail(answer({ data, includes }))).toEqual({
    ...tweet,
    repliedTo: { id: '12', text: 'You & I <3', quoted },
  });
  // Two of the three rows are dropped: null, and the one whose id is a number. The remaining tweet
  // has no repliedTo, which only parseTweetDetail sets.
  expect(
    parseTweetList(answer({ data: [data, null, { id: 10, text: 'x' }], includes, meta: { next_token: 'a' } })),
  ).toEqual({ tweets: [tweet], hasMore: true });
  // An answer whose tweets name no author has only one user.
  expect(parseTweetDetail(answer({ data: hello, includes }))?.author?.name).toBe('Ada Berg');
});

test('a person comes with what they did, and whether people follow each other', () => {
  // The badge kind outweighs verified: false. Zero followers must stay 0 and not turn into
  // undefined, while null is dropped.
  const person = {
    ...ada,
    verified: false,
    verified_type: 'business',
    public_metrics: { followers_count: 0, following_count: null },
    engagement: ['liked', 5],
    connection_status: ['followed_by', 'muting'],
  };
  const user = {
    ...ada,
    verified: true,
    verifiedType: 'business',
    followersCount: 0,
    engagement: ['liked'],
    followsYou: true,
  };
  expect(parseUserDetail(answer({ data: person }))).toEqual(user);
  // The second engager has only an id, so the list leaves it out and keeps the first. Without
  // "meta" there is no next page.
  expect(parseUserList(answer({ engagers: [person, { id: '3' }] }))).toEqual({ users: [user], hasMore: false });
});

test.each([
  ['only a count', { meta: {} }, 0, 0],
  ['only what is referred to', { includes: {} }, 0, null],
  ['null in place of a list', { data: null, meta: {} }, null, 0],
  ['a record in place of a list', { data: hello }, null, null],
])('a list with %s', (_, structured, tweets, users) => {
  // A list that could not be read gives null, which keeps it apart from an empty list with length
  // 0.
  expect(parseTweetList(answer(structured))?.tweets.length ?? null).toBe(tweets);
  expect(parseUserList(answer(structured))?.users.length ?? null).toBe(users);
});

const error = (members: object) => JSON.stringify({ error: members });

// A message in the result wins over the built-in text, unless it is not a string. A wait of 0
// seconds reads "shortly". The last three are no errors to report: an unknown code without a
// message, JSON inside other text, and an "error" that is not a record.
test.each([
  [error({ code: 'RATE_LIMITED', retry_after_seconds: 30 }), 'Rate limited by X — try again in 30s.'],
  [error({ code: 'RATE_LIMITED', message: '', retry_after_seconds: 0 }), 'Rate limited by X — try again shortly.'],
  [error({ code: 'NOT_FOUND', message: 'It was eaten.' }), 'It was eaten.'],
  [error({ code: 'AUTH', message: 5 }), 'Your X connection expired or was revoked — reconnect X in Integrations.'],
  [error({ code: 'EATEN' }), null],
  [`Sorry: ${error({ code: 'AUTH' })}`, null],
  ['{"error":"code", "code":1}', null],
])('the result %s tells of %s', (result, message) => {
  const reported = parseXError(connectorCall({ tool: 'mcp_x_get_tweet', result }));
  expect(reported && xErrorMessage(reported)).toBe(message);
});

test('each tool has its card while it runs, when it has failed, and for every answer', () => {
  const detectors = { isXTweetCardCall, isXUserProfileCall, isXPostCall, isXTweetListCall, isXUserListCall };
  // Returns the names of the detectors that accept a call. Comparing with a list of one name also
  // proves that no second card claims the same call.
  const cardsOf = (call: Parameters<typeof connectorCall>[0]) =>
    Object.entries(detectors).flatMap(([name, detects]) => (detects(connectorCall(call)) ? [name] : []));
  for (const [tool, card] of [
    ['get_tweet', 'isXTweetCardCall'],
    ['get_me', 'isXUserProfileCall'],
    ['get_user', 'isXUserProfileCall'],
    ['post_tweet', 'isXPostCall'],
    ['post_thread', 'isXPostCall'],
    ['search_tweets', 'isXTweetListCall'],
    ['get_user_timeline', 'isXTweetListCall'],
    ['get_my_timeline', 'isXTweetListCall'],
    ['get_my_notifications', 'isXTweetListCall'],
    ['get_my_followers', 'isXUserListCall'],
    ['get_user_following', 'isXUserListCall'],
    ['get_tweet_engagers', 'isXUserListCall'],
  ]) {
    const call = { tool: `mcp_x_${tool}` };
    expect(cardsOf({ ...call, status: 'running' })).toEqual([card]);
    expect(cardsOf({ ...call, isError: true })).toEqual([card]);
    expect(cardsOf({ ...call, structured: {} })).toEqual([card]);
    expect(cardsOf({ ...call, result: error({ code: 'AUTH' }) })).toEqual([card]);
    // Plain text that is neither structured nor a known error gets no card from these detectors.
    expect(cardsOf({ ...call, result: 'Fine.' })).toEqual([]);
  }
});

test('links lead where their names say, whatever those hold', () => {
  // Without an author the path has "i" in place of the handle, so a tweet can be linked by its id
  // alone.
  expect([
    tweetUrl({ username: 'ada_berg' }, '10'),
    tweetUrl(undefined, '10'),
    hashtagUrl('ferry'),
    cashtagUrl('SKY'),
    followUrl('ada'),
    intentLike('10'),
    intentRetweet('10'),
  ]).toEqual([
    'https://x.com/ada_berg/status/10',
    'https://x.com/i/status/10',
    'https://x.com/hashtag/ferry',
    'https://x.com/search?q=%24SKY',
    'https://x.com/intent/follow?screen_name=ada',
    'https://x.com/intent/like?tweet_id=10',
    'https://x.com/intent/retweet?tweet_id=10',
  ]);
  // The slash, question mark and hash are escaped, so the name stays one path segment. A lone
  // surrogate would make encodeURIComponent throw; the expected link has the encoded replacement
  // character U+FFFD instead.
  expect(profileUrl('../a?b=c#\ud800')).toBe('https://x.com/..%2Fa%3Fb%3Dc%23%EF%BF%BD');
  // An unescaped "&" would begin a second query parameter.
  expect(followUrl('a&b=c')).toBe('https://x.com/intent/follow?screen_name=a%26b%3Dc');
});
