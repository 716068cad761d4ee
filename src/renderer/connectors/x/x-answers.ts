/*
 * Decides which card a call to one of X's tools gets, and parses the structured answers of those
 * calls into tweets and people. A tweet's record holds only ids of its author, media and related
 * tweets, so the parsers first index the "includes" of the answer with readIncludes, then build
 * each tweet by looking those ids up. Records are checked member by member: one that lacks a
 * required member becomes null, and an unresolved reference becomes undefined. The parsers are
 * wrapped in oncePerCall and return null if the answer doesn't have the expected shape.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { asList, asNumber, asRecord, asShortText, asText } from '../../references/outside-record';
import { callToolName, mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { decodeEntities } from '../decode-entities';
import { oncePerCall } from '../once-per-call';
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

/**
 * These five claim separate tool names. A tool added to two of them would be claimed by two cards.
 */
export const isXTweetCardCall = detect('mcp_x_get_tweet');
export const isXUserProfileCall = detect((tc) => profileToolName(tc) !== null);
export const isXPostCall = detect((tc) => postToolName(tc) !== null);
export const isXTweetListCall = detect(LIST_TOOLS);
export const isXUserListCall = detect(USER_LIST_TOOLS);

/**
 * Compares whole names, so only these two tools match. The result also tells a single tweet from a
 * thread, which the detector alone doesn't.
 */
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

/** A picture or video. At least one of the two addresses is set. */
export interface XMedia {
  url?: string;
  previewImageUrl?: string;
  width?: number;
  height?: number;
  altText?: string;
}

/**
 * The members keep the names they have in the answer. One that is missing or not a number is
 * undefined, which differs from a count of 0.
 */
export interface XMetrics {
  reply_count?: number;
  retweet_count?: number;
  like_count?: number;
  quote_count?: number;
  impression_count?: number;
  bookmark_count?: number;
}

/**
 * Has no quoted tweet of its own, which ends the nesting after one level.
 */
export interface XQuotedTweet {
  id: string;
  text: string;
  createdAt?: string;
  author?: XAuthor;
  media?: readonly XMedia[];
}

export interface XTweet extends XQuotedTweet {
  metrics?: XMetrics;
  quoted?: XQuotedTweet;
  /** The tweet that this one answers. Lists don't have it. */
  repliedTo?: XTweet;
}

export interface XTweetList {
  tweets: readonly XTweet[];
  hasMore: boolean;
}

type Json = Readonly<Record<string, unknown>>;

/** The users, tweets and media that the tweets of an answer refer to. */
interface Includes {
  /**
   * Kept unchecked and apart from the index, as the author for tweets that name none.
   */
  firstUser: unknown;
  users: ReadonlyMap<string, Json>;
  tweets: ReadonlyMap<string, Json>;
  media: ReadonlyMap<string, Json>;
}

/** Returns null when the answer has no tweet. */
export const parseTweetDetail = oncePerCall((call): XTweet | null => {
  const envelope = mcpStructured(call);
  if (!envelope) return null;
  // The indexes are built once and serve the tweet, the tweet it quotes and the one it answers.
  const includes = readIncludes(envelope.includes);
  const tweet = buildFullTweet(envelope.data, includes);
  // The parent is found only if the answer includes it. Otherwise the tweet is still returned,
  // with repliedTo undefined.
  const parent = resolveReference(envelope.data, 'replied_to', includes);
  return tweet && { ...tweet, repliedTo: buildFullTweet(parent, includes) ?? undefined };
});

export const parseTweetList = oncePerCall((call): XTweetList | null => {
  const envelope = mcpStructured(call);
  if (!envelope) return null;
  const rows = asList(envelope.data);
  if (!rows) {
    // A "data" member that is present but no list means an unknown shape, so { data: null, meta:
    // {} } gives null, whereas { meta: {} } or { includes: {} } gives an empty list.
    const isEmpty = !('data' in envelope) && ('meta' in envelope || 'includes' in envelope);
    return isEmpty ? { tweets: [], hasMore: false } : null;
  }
  const includes = readIncludes(envelope.includes);
  // Rows without a usable id or text are dropped one by one, so the list can be shorter than the
  // answer's, or empty while hasMore is true.
  const tweets = rows.map((row) => buildFullTweet(row, includes)).filter((tweet) => tweet !== null);
  return { tweets, hasMore: hasNextPage(envelope) };
});

function readIncludes(record: unknown): Includes {
  const includes = asRecord(record);
  const users = asList(includes?.users) ?? [];
  return {
    firstUser: users[0],
    // Several entries can have the same id. Of users and tweets, the first one counts; of media, the last.
    users: indexBy('id', users.toReversed()),
    tweets: indexBy('id', asList(includes?.tweets)?.toReversed()),
    media: indexBy('media_key', asList(includes?.media)),
  };
}

/**
 * A later record replaces an earlier one with the same key. This is why readIncludes reverses
 * users and tweets, whose first entry has to win, and leaves media as it is.
 */
function indexBy(member: string, items: readonly unknown[] = []): ReadonlyMap<string, Json> {
  const index = new Map<string, Json>();
  for (const item of items) {
    const record = asRecord(item);
    const key = asText(record?.[member]);
    // Skips entries that are no records or have no usable key, so one bad entry doesn't spoil the
    // index.
    if (record && key) index.set(key, record);
  }
  return index;
}

/** A tweet with what it quotes. */
function buildFullTweet(record: unknown, includes: Includes): XTweet | null {
  // The quoted tweet goes through buildTweet and not through this function again. Two tweets that
  // quote each other would otherwise recurse without end.
  const tweet = buildTweet(record, includes);
  return (
    tweet && {
      ...tweet,
      metrics: resolveMetrics(asRecord(record)?.public_metrics),
      quoted: buildTweet(resolveReference(record, 'quoted', includes), includes) ?? undefined,
    }
  );
}

/**
 * Builds the part that a tweet and a quoted tweet share. Only id and text are required; author,
 * media and time may be undefined.
 */
function buildTweet(record: unknown, includes: Includes): XQuotedTweet | null {
  const tweet = asRecord(record);
  const [id, text] = [asShortText(tweet?.id), asText(tweet?.text)];
  if (!tweet || id === undefined || text === undefined) return null;
  return {
    id,
    text: decodeEntities(text),
    createdAt: asShortText(tweet.created_at),
    author: resolveAuthor(tweet.author_id, includes),
    media: resolveMedia(asRecord(tweet.attachments)?.media_keys, includes),
  };
}

/** Returns the author of a tweet. An answer whose tweets name no author has only one user. */
function resolveAuthor(authorId: unknown, { firstUser, users }: Includes): XAuthor | undefined {
  // An id that is given but not found leaves the author undefined. Falling back to the first user
  // in that case would credit the tweet to the wrong person.
  const id = asText(authorId);
  return buildAuthorCore(id ? users.get(id) : firstUser) ?? undefined;
}

function resolveMedia(mediaKeys: unknown, { media }: Includes): readonly XMedia[] | undefined {
  // Pictures keep the order of the keys, not that of the index. Returning an empty array from
  // flatMap drops a key that is unknown or leads to an item without an address.
  const found = asList(mediaKeys)?.flatMap((key): XMedia[] => {
    const item = media.get(asText(key) ?? '');
    const [url, previewImageUrl] = [asText(item?.url), asText(item?.preview_image_url)];
    if (!item || (url === undefined && previewImageUrl === undefined)) return [];
    const { width, height, alt_text } = item;
    return [{ url, previewImageUrl, width: asNumber(width), height: asNumber(height), altText: asShortText(alt_text) }];
  });
  // An empty list becomes undefined, so media that is set has at least one item.
  return found?.length ? found : undefined;
}

/**
 * Gives undefined if there is no record at all, but an object with undefined members if the record
 * has no usable counts.
 */
function resolveMetrics(record: unknown): XMetrics | undefined {
  const counts = asRecord(record);
  return (
    counts && {
      reply_count: asNumber(counts.reply_count),
      retweet_count: asNumber(counts.retweet_count),
      like_count: asNumber(counts.like_count),
      quote_count: asNumber(counts.quote_count),
      impression_count: asNumber(counts.impression_count),
      bookmark_count: asNumber(counts.bookmark_count),
    }
  );
}

function resolveReference(record: unknown, type: 'quoted' | 'replied_to', { tweets }: Includes): Json | undefined {
  // Takes the first reference of the wanted type. With quoted 11 and replied_to 12, "replied_to"
  // leads to tweet 12 if the answer includes it.
  const reference = asList(asRecord(record)?.referenced_tweets)?.find((item) => asRecord(item)?.type === type);
  return tweets.get(asText(asRecord(reference)?.id) || '');
}

export interface XAuthor {
  id: string;
  /** The handle, without "@". */
  username: string;
  name: string;
  verified: boolean;
  /** The kind of the badge, like "business". */
  verifiedType?: string;
  profileImageUrl?: string;
}

export interface XUser extends XAuthor {
  description?: string;
  createdAt?: string;
  followersCount?: number;
  followingCount?: number;
  /** What the person did with a tweet, like "liked". */
  engagement?: readonly string[];
  isFollowing?: true;
  followsYou?: true;
}

export interface XUserList {
  users: readonly XUser[];
  hasMore: boolean;
}

/** Returns null when the answer has no user. */
export const parseUserDetail = oncePerCall((call) => buildUser(mcpStructured(call)?.data));

export const parseUserList = oncePerCall((call): XUserList | null => {
  const envelope = mcpStructured(call);
  if (!envelope) return null;
  // "engagers" is read only when "data" is no list, so an empty "data" list wins and gives no
  // users.
  const rows = asList(envelope.data) ?? asList(envelope.engagers);
  if (rows) return { users: rows.map(buildUser).filter((user) => user !== null), hasMore: hasNextPage(envelope) };
  // Only "meta" marks an empty result here. Unlike in parseTweetList, "includes" doesn't count,
  // and a "data" that is null does no harm.
  return 'meta' in envelope ? { users: [], hasMore: false } : null;
});

/**
 * The token itself is not kept; its presence as text is what tells that there are more results.
 */
export const hasNextPage = ({ meta }: Record<string, unknown>) => asText(asRecord(meta)?.next_token) !== undefined;

/**
 * Also called with undefined, when an author's id isn't found, and then returns null.
 */
function buildAuthorCore(record: unknown): XAuthor | null {
  const user = asRecord(record);
  const [id, username, name] = [asShortText(user?.id), asShortText(user?.username), asShortText(user?.name)];
  if (!user || id === undefined || username === undefined || name === undefined) return null;
  const type = asText(user.verified_type);
  // Must come before verified is worked out, or the kind "none" would count as a badge.
  const verifiedType = type === 'none' ? undefined : type;
  return {
    id,
    username,
    name,
    verified: user.verified === true || verifiedType !== undefined,
    verifiedType,
    profileImageUrl: asText(user.profile_image_url),
  };
}

function buildUser(record: unknown): XUser | null {
  const author = buildAuthorCore(record);
  const user = asRecord(record);
  if (!author || !user) return null;
  const metrics = asRecord(user.public_metrics);
  // Values that are no text are filtered out, so ['liked', 5] becomes ['liked']. If nothing is
  // left, the member is undefined and not an empty list.
  const engagement = asList(user.engagement)
    ?.map(asShortText)
    .filter((kind) => kind !== undefined);
  const connections = asList(user.connection_status);
  return {
    ...author,
    description: asText(user.description),
    createdAt: asShortText(user.created_at),
    followersCount: asNumber(metrics?.followers_count),
    followingCount: asNumber(metrics?.following_count),
    engagement: engagement?.length ? engagement : undefined,
    isFollowing: connections?.includes('following') || undefined,
    followsYou: connections?.includes('followed_by') || undefined,
  };
}
