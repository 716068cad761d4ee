import { keepLatest } from '@vorn/gateway-api/keep-latest';
import type { ChatMessage, MessageMap } from '../feed/chat-message';
import { areRowsAlike, isEphemeralStatus } from '../feed/message-rows';
import type { ToolCallInfo } from '../feed/tool-call-info';

/**
 * Names a row of the transcript: the letter of its kind, a colon, and the ids of the messages that it shows. It stays the
 * same for as long as these messages share a row.
 */
export type RowKey = `${RowKind}:${string}`;

/** User, agent, tool, status, error; "m" marks a change of the model. */
export type RowKind = 'u' | 'a' | 't' | 's' | 'e' | 'm';

export interface MergePolicy {
  /** Names the policy: two with the same tag are the same. */
  tag: string;
  /** Whether the call has a card of its own, and therefore joins no other row. */
  breaksMerge(call: ToolCallInfo): boolean;
}

interface Row {
  kind: RowKind;
  ids: string[];
  hasCard: boolean;
}

const SEP = '\u0001';
const VARIANT_CAP = 4;
const EMPTY_KEYS: readonly RowKey[] = [];

/** The keys by transcript and policy. Transcripts are never changed in place, so their keys stay valid. */
const rowKeysCache = new WeakMap<MessageMap, Map<string, readonly RowKey[]>>();

/** The transcript whose keys were last requested, by thread and policy. The next transcript may have the same keys. */
const lastTranscripts = new Map<string, WeakRef<MessageMap>>();
const LAST_CAP = 32;

/** Returns the same list for the same rows: text that is streamed into a row changes no key. */
export function selectRowKeys(threadMessages: MessageMap | undefined, policy: MergePolicy): readonly RowKey[] {
  const [first] = threadMessages?.values() ?? [];
  if (!threadMessages || !first) return EMPTY_KEYS;
  const variants = rowKeysCache.get(threadMessages) ?? new Map<string, readonly RowKey[]>();
  rowKeysCache.set(threadMessages, variants);
  const known = variants.get(policy.tag);
  if (known) return known;

  const name = `${policy.tag} ${first.threadId}`;
  const keys = keysOfLast(name, threadMessages, policy) ?? buildRowKeys(threadMessages, policy);
  keepLatest(variants, policy.tag, keys, VARIANT_CAP);
  keepLatest(lastTranscripts, name, new WeakRef(threadMessages), LAST_CAP);
  return keys;
}

/** Returns the last transcript's keys, or null when something has changed on which keys depend. */
function keysOfLast(name: string, messages: MessageMap, policy: MergePolicy): readonly RowKey[] | null {
  const last = lastTranscripts.get(name)?.deref();
  const keys = last && rowKeysCache.get(last)?.get(policy.tag);
  const isSame = (a: ChatMessage, b: ChatMessage) => tellPlace(a, policy) === tellPlace(b, policy);
  return keys && areRowsAlike(last, messages, isSame) ? keys : null;
}

/** Returns everything in a message on which the keys depend. */
function tellPlace(message: ChatMessage, policy: MergePolicy) {
  const { id, seq, timestamp, modelId } = message;
  const traits = [isEphemeralStatus(message), joinsToolRow(message), hasCardCall(message, policy)];
  return JSON.stringify([id, seq, timestamp, modelId, messageRowKind(message), traits]);
}

function buildRowKeys(messages: MessageMap, policy: MergePolicy): readonly RowKey[] {
  const rows: Row[] = [];
  let currentModel: string | null = null;
  for (const message of [...messages.values()].sort(compareMessages)) {
    if (isEphemeralStatus(message)) continue;
    const kind = messageRowKind(message);
    const model = kind === 'a' || kind === 't' ? (message.modelId ?? null) : null;
    if (model !== null && model !== currentModel) {
      if (currentModel !== null) rows.push({ kind: 'm', ids: [message.id], hasCard: false });
      currentModel = model;
    }
    const last = rows.at(-1);
    const hasCard = hasCardCall(message, policy);
    if (last?.kind === 't' && !last.hasCard && !hasCard && joinsToolRow(message)) last.ids.push(message.id);
    else rows.push({ kind, ids: [message.id], hasCard });
  }
  return rows.map(({ kind, ids }) => encodeRowKey(kind, ids));
}

export function encodeRowKey(kind: RowKind, ids: readonly string[]): RowKey {
  return `${kind}:${ids.join(SEP)}`;
}

export function rowKindOf(key: RowKey): RowKind {
  return key.charAt(0) as RowKind;
}

export function rowSourceIds(key: RowKey): string[] {
  return key.slice(2).split(SEP);
}

/** Finds a row again after its key may have changed because other messages joined it. -1 when it is gone. */
export function rowIndexOfContent(keys: readonly RowKey[], key: RowKey): number {
  const index = keys.indexOf(key);
  if (index >= 0 || rowKindOf(key) !== 't') return index;
  const [id = ''] = rowSourceIds(key);
  return keys.findIndex((other) => rowKindOf(other) === 't' && rowSourceIds(other).includes(id));
}

export function messageRowKind({ kind }: ChatMessage): RowKind {
  switch (kind.type) {
    case 'user':
      return 'u';
    case 'agent':
      return 'a';
    case 'tool':
      return 't';
    case 'status':
      return 's';
    case 'error':
      return 'e';
  }
}

export function hasCardCall({ kind }: ChatMessage, policy: MergePolicy): boolean {
  return kind.type === 'tool' && kind.toolCalls.some((call) => policy.breaksMerge(call));
}

/** Whether the message has tool calls and no text of the agent. */
function joinsToolRow({ kind }: ChatMessage) {
  return kind.type === 'tool' && !kind.agentMessage?.trim();
}

/** Sorts messages by their place in the log. Those that are not in the log yet come last. */
export function compareMessages(a: ChatMessage, b: ChatMessage): number {
  if (a.seq !== null && b.seq !== null) return a.seq - b.seq;
  if (a.seq !== null) return -1;
  if (b.seq !== null) return 1;
  return a.timestamp.getTime() - b.timestamp.getTime();
}

/** Joins several tool messages into the one that their row shows. */
export function assembleMergedToolMessage(sources: readonly ChatMessage[]): ChatMessage | null {
  const [first] = sources;
  if (first?.kind.type !== 'tool') return null;
  if (sources.length === 1) return first;
  const toolCalls = sources.flatMap(({ kind }) => (kind.type === 'tool' ? kind.toolCalls : []));
  return { ...first, kind: { ...first.kind, toolCalls } };
}

/** Returns the ids of all messages, except those of the user that are still being sent. */
export function snapshotMessageIds(threadMessages: MessageMap | undefined): Set<string> {
  const ids = new Set<string>();
  for (const { id, kind, seq } of threadMessages?.values() ?? []) {
    if (kind.type !== 'user' || seq !== null) ids.add(id);
  }
  return ids;
}
