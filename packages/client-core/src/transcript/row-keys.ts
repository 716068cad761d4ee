import { keepLatest } from '@vorn/gateway-api/keep-latest';
import type { ChatMessage, MessageMap } from '../feed/chat-message';
import { areRowsAlike } from '../feed/message-rows';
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
  /** The call has a card of its own, which joins no other row. */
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

/** By transcript and policy. A transcript is never changed in place, so its keys hold for as long as it lives. */
const rowKeysCache = new WeakMap<MessageMap, Map<string, readonly RowKey[]>>();

/** By thread and policy, the last transcript whose keys were asked for: those of the next one may be the same. */
const lastTranscripts = new Map<string, WeakRef<MessageMap>>();
const LAST_CAP = 32;

/** The same list for the same rows: text that is streamed into one of them changes no key. */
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

/** Null when something changed that a key could tell. */
function keysOfLast(name: string, messages: MessageMap, policy: MergePolicy): readonly RowKey[] | null {
  const last = lastTranscripts.get(name)?.deref();
  const keys = last && rowKeysCache.get(last)?.get(policy.tag);
  const isSame = (a: ChatMessage, b: ChatMessage) => tellPlace(a, policy) === tellPlace(b, policy);
  return keys && areRowsAlike(last, messages, isSame) ? keys : null;
}

/** All of a message on which the keys depend. */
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

/** The thread's state tells as much, so the transcript doesn't. */
export function isEphemeralStatus({ kind }: ChatMessage): boolean {
  return kind.type === 'status' && (kind.kind === 'done' || kind.kind === 'suspended');
}

export function hasCardCall({ kind }: ChatMessage, policy: MergePolicy): boolean {
  return kind.type === 'tool' && kind.toolCalls.some((call) => policy.breaksMerge(call));
}

/** Tool calls about which the agent said nothing. */
function joinsToolRow({ kind }: ChatMessage) {
  return kind.type === 'tool' && !kind.agentMessage?.trim();
}

/** What is not in the log yet comes last. */
export function compareMessages(a: ChatMessage, b: ChatMessage): number {
  if (a.seq !== null && b.seq !== null) return a.seq - b.seq;
  if (a.seq !== null) return -1;
  if (b.seq !== null) return 1;
  return a.timestamp.getTime() - b.timestamp.getTime();
}

/** What a row of several tool messages shows. */
export function assembleMergedToolMessage(sources: readonly ChatMessage[]): ChatMessage | null {
  const [first] = sources;
  if (first?.kind.type !== 'tool') return null;
  if (sources.length === 1) return first;
  const toolCalls = sources.flatMap(({ kind }) => (kind.type === 'tool' ? kind.toolCalls : []));
  return { ...first, kind: { ...first.kind, toolCalls } };
}

/** All but the user's messages that are still on their way. */
export function snapshotMessageIds(threadMessages: MessageMap | undefined): Set<string> {
  const ids = new Set<string>();
  for (const { id, kind, seq } of threadMessages?.values() ?? []) {
    if (kind.type !== 'user' || seq !== null) ids.add(id);
  }
  return ids;
}
