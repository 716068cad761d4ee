/*
 * Shows X's cards with made-up answers, in the states they can take. The records refer to each
 * other by id as in a real answer: tweet 12 quotes 11, which answers 10, and "includes" lets the
 * parsers resolve those ids. RUNS groups the calls into rows, and the component draws each group
 * with ToolRow, inside the contexts that the rows get here.
 */
import { ToolRow } from '../../conversation/rows/tool-row';
import { sampleSources } from '../../markdown/sample-sources';
import { MarkdownSourcesContext } from '../../store/markdown-context';
import { SampleToolScope } from '../../tools/sample-tool-scope';
import { connectorCall } from '../sample-calls';
import { TweetMedia } from './tweet-media';

export const title = 'Posts and people on X';

/**
 * The three people cover the kinds of badge: this one is verified through its type alone, ben
 * through the flag, and island not at all.
 */
const skerry = {
  id: '1',
  username: 'skerryline',
  name: 'Skerry Line',
  verified_type: 'business',
  connection_status: ['following'],
};
const ben = {
  id: '2',
  username: 'benaalto',
  name: 'Ben Aalto',
  verified: true,
  profile_image_url: 'https://pictures.example/ben_normal.png',
  description: 'Commutes by boat with @skerryline. Opinions are the boat’s. #ferry',
  created_at: '2019-03-02T08:00:00Z',
  public_metrics: { following_count: 204, followers_count: 1532 },
  engagement: ['liked', 'retweeted'],
  connection_status: ['followed_by'],
};
const island = { id: '3', username: 'islandpost', name: 'Island Post' };

/**
 * Its key has to match the one in the attachments of sorry, or that tweet would lose its picture.
 */
const picture = { media_key: 'pier', url: 'https://pictures.example/pier.png', width: 1600, height: 900 };
const counts = {
  reply_count: 3,
  retweet_count: 6,
  quote_count: 2,
  like_count: 64,
  bookmark_count: 1,
  impression_count: 9312,
};
const sunday = {
  id: '10',
  text: 'Booked a window seat on the Sunday ferry. So did the lady who sat on it. We are now friends. @skerryline',
  author_id: '2',
  created_at: '2026-05-17T09:20:00',
  public_metrics: counts,
};
/**
 * Begins with a mention and ends with a short link, the two parts that tweetTextParts can strip.
 * The address before the last one must stay in the text.
 */
const sorry = {
  id: '11',
  text: '@benaalto That was our mistake, and it is mended. The next crossing is on us, with a seat each: https://skerry.example/seats https://t.co/pier',
  author_id: '1',
  created_at: '2026-05-21T14:41:00',
  public_metrics: counts,
  attachments: { media_keys: ['pier'] },
  referenced_tweets: [{ type: 'replied_to', id: '10' }],
};
/**
 * The spread also copies the time and the counts of sunday; the members after it must replace the
 * id, text and author.
 */
const shared = {
  ...sunday,
  id: '12',
  text: 'This is how people meet on $SKRY. https://t.co/sunday',
  author_id: '3',
  referenced_tweets: [{ type: 'quoted', id: '11' }],
};
/**
 * shared is left out, since no sample refers to it. The other two tweets are needed as the quoted
 * and the answered one.
 */
const includes = { users: [skerry, ben, island], tweets: [sunday, sorry], media: [picture] };
/**
 * A refusal arrives as JSON text in the result, not as a structured answer.
 */
const refused = JSON.stringify({ error: { code: 'RATE_LIMITED', retry_after_seconds: 30 } });

const tweet = { tool: 'mcp_x_get_tweet', args: { tweet_id: '10' } };
const post = { tool: 'mcp_x_post_tweet' };
const thread = { tool: 'mcp_x_post_thread' };
const search = { tool: 'mcp_x_search_tweets', args: { query: 'skerry ferry' } };
const profile = { tool: 'mcp_x_get_user', args: { user: 'benaalto' } };
const engagers = { tool: 'mcp_x_get_tweet_engagers' };

/**
 * The first tweet keeps its picture and counts through the spread, while the second has only what
 * a tweet requires and an author.
 */
const twoTweets = [
  { ...sorry, text: 'One.' },
  { id: '13', text: 'Two.', author_id: '1' },
];
/**
 * The token makes hasMore true, so the list is shown as having further results.
 */
const found = { structured: { data: [sunday, shared], includes, meta: { next_token: 'more' } } };
/**
 * Without "as const" the status would widen to string.
 */
const running = { status: 'running' } as const;

/** The calls of each card. */
const RUNS = [
  [connectorCall({ ...tweet, structured: { data: sorry, includes } })],
  [connectorCall({ ...post, structured: { data: { ...shared, author_id: '1' }, includes } })],
  [connectorCall({ ...thread, structured: { data: twoTweets, includes } })],
  [connectorCall({ ...search, ...found }), connectorCall({ ...search, ...running })],
  [connectorCall({ ...search, ...found }), connectorCall({ ...search, result: refused })],
  [connectorCall({ ...engagers, structured: { engagers: [ben, skerry, island] } })],
  [connectorCall({ ...profile, structured: { data: ben } })],
  ...[tweet, post, thread, search, engagers, profile].flatMap((asked) => [
    [connectorCall({ ...asked, ...running })],
    [connectorCall({ ...asked, structured: { meta: {} } })],
    [connectorCall({ ...asked, result: refused })],
    [connectorCall({ ...asked, isError: true })],
  ]),
];

/**
 * RUNS gives 31 rows: seven with answers, then six tools in four states each, namely running,
 * empty, refused and failed. A row is keyed by its first call, so those ids must differ. The grids
 * below repeat one picture two, three and four times, without its width and height.
 */
export default function XCardSamples() {
  return (
    <MarkdownSourcesContext value={sampleSources}>
      <SampleToolScope>
        {RUNS.map((calls) => (
          <div key={calls[0]?.toolUseId} className="w-full">
            <ToolRow toolCalls={calls} collapsed={false} skipEntrance />
          </div>
        ))}
      </SampleToolScope>
      {[2, 3, 4].map((count) => (
        <TweetMedia key={count} media={Array(count).fill({ url: picture.url })} />
      ))}
    </MarkdownSourcesContext>
  );
}
