import { asList, asNumber, asRecord, asShortText, asText } from '../../references/outside-record';
import { mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { oncePerCall } from '../once-per-call';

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

// Readers for the answers of Slack's connector. Empty texts count as missing.

type OutsideRecord = Readonly<Record<string, unknown>>;

export const str = (value: unknown) => asText(value) || null;
/** Reads a short text, like a name or a search. */
export const shortStr = (value: unknown) => asShortText(value) || null;

/** Reads a list, without the entries for which `read` returns null. */
function recordsIn<Item>(value: unknown, read: (record: OutsideRecord) => Item | null): Item[] {
  return (asList(value) ?? []).flatMap((entry) => {
    const record = asRecord(entry);
    return (record && read(record)) || [];
  });
}

export interface SlackFile {
  name: string;
  title: string | null;
  mimetype: string | null;
  /** Slack's short word for its type, like "pdf". */
  filetype: string | null;
  url: string | null;
  permalink: string | null;
  isImage: boolean;
}

function parseFile(record: OutsideRecord): SlackFile | null {
  const title = shortStr(record.title);
  const name = shortStr(record.name) ?? title;
  if (name === null) return null;
  return {
    name,
    title,
    mimetype: shortStr(record.mimetype),
    filetype: shortStr(record.filetype),
    url: str(record.url),
    permalink: str(record.permalink),
    isImage: record.is_image === true,
  };
}

export interface SlackReaction {
  /** The short name of the emoji. A skin tone may follow it. */
  name: string;
  count: number;
}

function parseReaction(record: OutsideRecord): SlackReaction | null {
  const name = shortStr(record.name);
  return name === null ? null : { name, count: asNumber(record.count) ?? 0 };
}

export interface SlackMessage {
  /** When it was sent, in seconds. */
  ts: string;
  text: string;
  userId: string | null;
  username: string;
  avatarUrl: string | null;
  files: SlackFile[];
  reactions: SlackReaction[];
}

export function parseMessage(record: OutsideRecord): SlackMessage | null {
  const ts = str(record.ts);
  if (ts === null) return null;
  const userId = shortStr(record.user_id);
  return {
    ts,
    text: str(record.text) ?? '',
    userId,
    username: shortStr(record.username) ?? userId ?? 'Unknown',
    avatarUrl: str(record.avatar_url),
    files: recordsIn(record.files, parseFile),
    reactions: recordsIn(record.reactions, parseReaction),
  };
}

export interface SlackHit {
  ts: string;
  text: string;
  permalink: string | null;
  userId: string | null;
  username: string | null;
  avatarUrl: string | null;
  channelName: string | null;
  isPrivate: boolean;
  /** Direct messages are with one person (`isIm`) or with several (`isMpim`). */
  isIm: boolean;
  isMpim: boolean;
}

function parseHit(record: OutsideRecord): SlackHit | null {
  const ts = str(record.ts);
  if (ts === null) return null;
  return {
    ts,
    text: str(record.text) ?? '',
    permalink: str(record.permalink),
    userId: shortStr(record.user_id),
    username: shortStr(record.username),
    avatarUrl: str(record.avatar_url),
    channelName: shortStr(record.channel_name),
    isPrivate: record.is_private === true,
    isIm: record.is_im === true,
    isMpim: record.is_mpim === true,
  };
}

export interface SlackProfile {
  id: string;
  name: string;
  /** The id of the workspace. */
  teamId: string | null;
  displayName: string | null;
  /** The person's role, like "Engineer". */
  title: string | null;
  email: string | null;
  avatarUrl: string | null;
  statusText: string | null;
  presence: 'active' | 'away' | null;
  timezone: string | null;
  isBot: boolean;
}

/** Returns null for a record that names nobody. */
function fromProfile(record: OutsideRecord): SlackProfile | null {
  const id = shortStr(record.id);
  const name = shortStr(record.name) ?? id;
  if (name === null) return null;
  const { presence } = record;
  return {
    id: id ?? '',
    name,
    teamId: shortStr(record.team_id),
    displayName: shortStr(record.display_name),
    title: shortStr(record.title),
    email: shortStr(record.email),
    avatarUrl: str(record.avatar_url),
    statusText: shortStr(record.status_text)?.trim() || null,
    presence: presence === 'active' || presence === 'away' ? presence : null,
    timezone: shortStr(record.timezone),
    isBot: record.is_bot === true,
  };
}
