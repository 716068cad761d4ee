/*
 * Turns the records of people in a tool's answer into typed values, and treats each member as
 * unknown until a helper has checked it. Both parsers take the structured answer from
 * mcpStructured and pass records to buildUser, which adds the optional members to what
 * buildAuthorCore returns. A record that lacks an id, username or name becomes null: a list drops
 * it, while a single profile is then null as a whole.
 */
import { asList, asNumber, asRecord, asShortText, asText } from '../../references/outside-record';
import { mcpStructured } from '../../tools/connector-calls';
import { oncePerCall } from '../once-per-call';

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

/**
 * The rows are taken from "data" if that is a list, else from "engagers". Without rows, "meta"
 * tells an empty result from an unknown shape: { meta: {} } gives no users, but {} gives null.
 */
export const parseUserList = oncePerCall((call): XUserList | null => {
  const envelope = mcpStructured(call);
  if (!envelope) return null;
  const rows = asList(envelope.data) ?? asList(envelope.engagers);
  if (rows) return { users: rows.map(buildUser).filter((user) => user !== null), hasMore: hasNextPage(envelope) };
  return 'meta' in envelope ? { users: [], hasMore: false } : null;
});

export const hasNextPage = ({ meta }: Record<string, unknown>) => asText(asRecord(meta)?.next_token) !== undefined;

/**
 * A badge kind other than "none" is enough to count as verified: verified false with verified_type
 * "business" gives true.
 */
export function buildAuthorCore(record: unknown): XAuthor | null {
  const user = asRecord(record);
  const [id, username, name] = [asShortText(user?.id), asShortText(user?.username), asShortText(user?.name)];
  if (!user || id === undefined || username === undefined || name === undefined) return null;
  const type = asText(user.verified_type);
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

/**
 * The two follow flags are true or undefined, never false, because a failed includes falls through
 * to undefined.
 */
function buildUser(record: unknown): XUser | null {
  const author = buildAuthorCore(record);
  const user = asRecord(record);
  if (!author || !user) return null;
  const metrics = asRecord(user.public_metrics);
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
