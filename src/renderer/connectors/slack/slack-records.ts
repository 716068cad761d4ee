/*
 * Turns untyped records from Slack's connector into typed files, reactions, messages, search hits
 * and profiles. Each parser reads its fields one by one, puts null or a default where a value is
 * missing, and returns null for the whole record when what identifies it is absent. `listOf` then
 * drops those nulls, so one bad entry does not cost the rest of a list.
 */
import { asList, asNumber, asRecord, asShortText, asText } from '../../references/outside-record';

// What Slack's connector answers. Empty texts count as missing, too.

type OutsideRecord = Readonly<Record<string, unknown>>;

/**
 * Uses `||` so that an empty text becomes null as well. Callers can then chain fallbacks with
 * `??`.
 */
export const str = (value: unknown) => asText(value) || null;
/** Of a name or a search. */
export const shortStr = (value: unknown) => asShortText(value) || null;

/** Leaves out entries for which `read` returns null. */
export function listOf<Item>(value: unknown, read: (record: OutsideRecord) => Item | null): Item[] {
  // `flatMap` removes the empty arrays that stand for rejected entries. `read` should return
  // objects: a 0 or an empty text would be dropped, and an array would be flattened.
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
  /**
   * True only for a literal true in the record. The text "true" or a 1 counts as false, as with
   * the other flags here.
   */
  isImage: boolean;
}

function parseFile(record: OutsideRecord): SlackFile | null {
  const title = shortStr(record.title);
  // A file with only the title "Plan" gets "Plan" as its name, too. Only one with neither is left
  // out.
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
  /** Of its emoji, maybe with a skin tone behind it. */
  name: string;
  /**
   * 0 when the record has no readable number. The reaction itself is kept.
   */
  count: number;
}

function parseReaction(record: OutsideRecord): SlackReaction | null {
  const name = shortStr(record.name);
  return name === null ? null : { name, count: asNumber(record.count) ?? 0 };
}

export interface SlackMessage {
  /** Its time, in seconds. */
  ts: string;
  text: string;
  userId: string | null;
  /**
   * Never null: the id stands in for a missing name, and "Unknown" for a missing id.
   */
  username: string;
  avatarUrl: string | null;
  files: SlackFile[];
  reactions: SlackReaction[];
}

export function parseMessage(record: OutsideRecord): SlackMessage | null {
  const ts = str(record.ts);
  // The time is the one field that a message must have. Without text it is kept, since it may hold
  // only files.
  if (ts === null) return null;
  const userId = shortStr(record.user_id);
  return {
    ts,
    text: str(record.text) ?? '',
    userId,
    username: shortStr(record.username) ?? userId ?? 'Unknown',
    avatarUrl: str(record.avatar_url),
    files: listOf(record.files, parseFile),
    reactions: listOf(record.reactions, parseReaction),
  };
}

export interface SlackHit {
  ts: string;
  text: string;
  permalink: string | null;
  userId: string | null;
  /**
   * Stays null when missing, unlike in a message, so whoever draws the hit chooses what stands in.
   */
  username: string | null;
  avatarUrl: string | null;
  channelName: string | null;
  isPrivate: boolean;
  /** In a direct message, or in one to several people. */
  isIm: boolean;
  isMpim: boolean;
}

export function parseHit(record: OutsideRecord): SlackHit | null {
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
  /** Of the workspace. */
  teamId: string | null;
  displayName: string | null;
  /** What the person does. */
  title: string | null;
  email: string | null;
  avatarUrl: string | null;
  /**
   * Without blanks around it, and null if nothing else was in it.
   */
  statusText: string | null;
  presence: 'active' | 'away' | null;
  timezone: string | null;
  isBot: boolean;
}

/** Null for what names nobody. */
export function fromProfile(record: OutsideRecord): SlackProfile | null {
  const id = shortStr(record.id);
  const name = shortStr(record.name) ?? id;
  // The name falls back to the id, so this is null only if both are missing. With a name alone,
  // the profile is kept and its id is empty.
  if (name === null) return null;
  // A value other than the two known ones becomes null, so the type also holds for answers that
  // Slack words differently.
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
