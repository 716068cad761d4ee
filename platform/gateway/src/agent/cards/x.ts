/*
 * Builds X calls about one small exchange: a post, a reply to it and a post that quotes it. Posts
 * refer to authors, media and other posts by id, and `includes` holds the records behind these
 * ids, so answers with posts carry it along. The same few objects are reused across timelines,
 * searches and profiles, and a change to one shows up in several answers.
 */
import type { PlayedCall } from '../played-calls';
import { ask, DAY, HOUR, timesBefore } from './answer';

const user = (id: string, username: string, name: string, more: object = {}) => ({ id, username, name, ...more });

/**
 * The three accounts differ in their verification: this one has both fields, the next has neither,
 * and the last has a type without the flag.
 */
const trailMap = user('9001', 'trailmap', 'Trail map', { verified: true, verified_type: 'business' });
const ben = user('9002', 'benwalks', 'Ben Aalto');
const post = user('9003', 'valleypost', 'Valley Post', { verified_type: 'blue' });

/**
 * The arguments go by position: replies, reposts, likes, impressions. Quotes and bookmarks are the
 * same for all posts.
 */
const counts = (reply_count: number, retweet_count: number, like_count: number, impression_count: number) => ({
  reply_count,
  retweet_count,
  like_count,
  impression_count,
  quote_count: 1,
  bookmark_count: 2,
});

export function askX(now: number): PlayedCall[] {
  const ago = timesBefore(now);
  const bridge = {
    id: '101',
    author_id: '9002',
    created_at: ago(3 * HOUR),
    text: 'Walked to a bridge that only the map knows. So did eight others. We are now friends. @trailmap https://t.co/a1',
    public_metrics: counts(6, 12, 148, 9312),
    attachments: { media_keys: ['m1'] },
  };
  // Its reference to 101 is resolved through `includes.tweets`, which therefore has to contain
  // `bridge`.
  const sorry = {
    id: '103',
    author_id: '9001',
    created_at: ago(HOUR),
    text: '@benwalks Nine of you stood before a bridge that is not there. That was our mistake, and it is mended.',
    public_metrics: counts(3, 8, 64, 312),
    referenced_tweets: [{ type: 'replied_to', id: '101' }],
  };
  const quote = {
    id: '102',
    author_id: '9003',
    created_at: ago(26 * HOUR),
    text: 'The #southhut opened on time today. $SNOW fell. We are looking into it: https://example.com/huts',
    public_metrics: counts(2, 0, 17, 1_234_567),
    referenced_tweets: [{ type: 'quoted', id: '101' }],
  };
  // Needs a user for each `author_id` in the posts (9001 to 9003) and an entry for the media key
  // "m1" of `bridge`.
  const includes = {
    users: [trailMap, ben, post],
    tweets: [bridge, sorry],
    media: [
      {
        media_key: 'm1',
        url: 'https://example.com/bridge.jpg',
        width: 1200,
        height: 800,
        alt_text: 'A river, no bridge',
      },
    ],
  };
  // Ben has to come first: `slice(1)` below leaves him out of the accounts that he follows
  // himself. The third person has no description and no connection.
  const people = [
    { ...ben, description: 'Walks a lot. Opinions are the path’s. #hiking', connection_status: ['followed_by'] },
    { ...post, description: 'News from above the clouds.', connection_status: ['following'], engagement: ['liked'] },
    { ...user('9004', 'southhut', 'South hut'), engagement: ['liked', 'retweeted'] },
  ];
  // `public_metrics` counts followers here, not replies and likes as it does in posts.
  const profile = {
    ...ben,
    description: 'Walks a lot. Opinions are the path’s.',
    created_at: ago(2800 * DAY),
    public_metrics: { followers_count: 1523, following_count: 204 },
    connection_status: ['followed_by'],
  };
  // The posted tweet is `sorry` without its reference, so it stands alone instead of being a
  // reply. In the thread, the copy of `quote` gets another id and the author 9001, so that both
  // posts come from the same account.
  return [
    ask(
      'x_search_tweets',
      { query: 'trail map bridge' },
      { data: [bridge, quote], includes, meta: { next_token: 'n' } },
    ),
    ask('x_get_user_timeline', { user: '@valleypost' }, { data: [quote], includes, meta: {} }),
    ask('x_get_my_timeline', {}, { data: [quote, sorry], includes, meta: {} }),
    ask('x_get_my_notifications', {}, { data: [bridge], includes, meta: {} }),
    ask('x_get_tweet', { tweet_id: '103' }, { data: sorry, includes }),
    ask('x_post_tweet', { text: sorry.text }, { data: { ...sorry, referenced_tweets: [] }, includes }),
    ask(
      'x_post_thread',
      { tweets: ['…', '…'] },
      { data: [sorry, { ...quote, id: '104', author_id: '9001' }], includes },
    ),
    ask('x_get_me', {}, { data: { ...trailMap, description: 'Which trails are open.', created_at: ago(900 * DAY) } }),
    ask('x_get_user', { username: 'benwalks' }, { data: profile }),
    ask('x_get_my_followers', {}, { data: people, meta: { next_token: 'n' } }),
    ask('x_get_user_following', { user: 'benwalks' }, { data: people.slice(1), meta: {} }),
    ask('x_get_tweet_engagers', { tweet_id: '103' }, { engagers: people, meta: {} }),
  ];
}
