import type { ThreadTransitionedPayload, UserMessagePayload } from '@vorn/gateway-api/thread-events';
import type { ChatMessage, ChatMessageKind, MessageMap } from './chat-message';
import type { ToolCallInfo } from './tool-call-info';

/** A working copy of a thread's transcript: it takes the changes of one batch and is then committed whole. */
export type MessageRows = Map<string, ChatMessage>;

export interface MessageInput
  extends Pick<ChatMessage, 'kind' | 'content' | 'threadId' | 'attachments' | 'imageDataUrls' | 'imageBlobs'> {
  /** The id of the row. */
  eventId: string;
  /** Null for a row that is not in the log yet. */
  seq: number | null;
  /** The time of a new row. An existing row keeps its own. */
  timestamp: Date;
}

/**
 * Whether two transcripts have equally many rows, each of them the same or alike. Most writes only add words to one
 * row, and comparing is far cheaper than deriving something from all rows again.
 */
export function areRowsAlike(
  before: MessageMap | undefined,
  after: MessageMap | undefined,
  isAlike: (earlier: ChatMessage, later: ChatMessage) => boolean,
): boolean {
  if (before?.size !== after?.size) return false;
  const earlierRows = before?.values();
  for (const row of after?.values() ?? []) {
    const earlier = earlierRows?.next().value;
    if (earlier !== row && !(earlier && isAlike(earlier, row))) return false;
  }
  return true;
}

/** Null for a message without any content. */
export function userMessageFromPayload(
  threadId: string,
  eventId: string,
  { text, attachments, images }: UserMessagePayload,
  seq: number,
  timestamp: Date,
): MessageInput | null {
  const content = text.trim();
  if (content === '' && attachments.length === 0 && images.length === 0) return null;
  const imageDataUrls = images.flatMap((image) =>
    image.kind === 'inline' ? [`data:${image.source.media_type};base64,${image.source.data}`] : [],
  );
  const imageBlobs = images.flatMap((image) =>
    image.kind === 'blob' ? [{ blob_id: image.blob_id, mime_type: image.mime_type }] : [],
  );
  return {
    kind: { type: 'user' },
    content,
    threadId,
    eventId,
    seq,
    timestamp,
    attachments: unlessEmpty(attachments),
    imageDataUrls: unlessEmpty(imageDataUrls),
    imageBlobs: unlessEmpty(imageBlobs),
  };
}

function unlessEmpty<Item>(list: Item[]): Item[] | undefined {
  return list.length > 0 ? list : undefined;
}

/** Adds a row, or replaces the one with the same id, from which it takes what the input leaves out. */
export function addMessageInto(rows: MessageRows, input: MessageInput) {
  const row = rows.get(input.eventId);
  rows.set(input.eventId, {
    id: input.eventId,
    kind: input.kind,
    content: input.content,
    threadId: input.threadId,
    timestamp: row?.timestamp ?? input.timestamp,
    seq: input.seq ?? row?.seq ?? null,
    attachments: input.attachments ?? row?.attachments,
    imageDataUrls: input.imageDataUrls ?? row?.imageDataUrls,
    imageBlobs: input.imageBlobs ?? row?.imageBlobs,
  });
}

export function upsertMessageInto(
  rows: MessageRows,
  id: string,
  seed: () => ChatMessage,
  merge: (row: ChatMessage) => ChatMessage,
): true {
  const row = rows.get(id);
  rows.set(id, row ? merge(row) : seed());
  return true;
}

/** Returns false when there is no such row or `patcher` returns null. */
export function patchMessageInto(
  rows: MessageRows,
  id: string,
  patcher: (row: ChatMessage) => ChatMessage | null,
): boolean {
  const row = rows.get(id);
  const patched = row ? patcher(row) : null;
  if (!patched) return false;
  rows.set(id, patched);
  return true;
}

/** Null for a row that has no tool calls. */
export function patchToolCall(
  row: ChatMessage,
  toolUseId: string,
  mutate: (call: ToolCallInfo) => ToolCallInfo,
): ChatMessage | null {
  if (row.kind.type !== 'tool') return null;
  const toolCalls = row.kind.toolCalls.map((call) => (call.toolUseId === toolUseId ? mutate(call) : call));
  return { ...row, kind: { type: 'tool', toolCalls, agentMessage: row.kind.agentMessage } };
}

/** Returns the row for a change of the thread's status. Most changes have none. */
export function transitionStatusShape({
  to_status: status,
  result_status: result,
  error,
  reason,
}: ThreadTransitionedPayload): { kind: ChatMessageKind; content: string } | null {
  if (status === 'failed' || (status === 'completed' && result === 'error')) {
    return { kind: { type: 'error' }, content: error ? `Error: ${error}` : 'Error' };
  }
  switch (status) {
    case 'completed':
      return { kind: { type: 'status', kind: 'done' }, content: 'Done' };
    case 'cancelled':
      return { kind: { type: 'status', kind: 'cancelled' }, content: 'Cancelled' };
    case 'suspended':
      return { kind: { type: 'status', kind: 'suspended' }, content: suspendedText(reason) };
    default:
      return null;
  }
}

/** Whether the transcript leaves the status out, since the thread's state shows it already. */
export function isEphemeralStatus({ kind }: ChatMessage): boolean {
  return kind.type === 'status' && (kind.kind === 'done' || kind.kind === 'suspended');
}

export function suspendedText(reason: string | null | undefined): string {
  return reason ? `Thread suspended: ${reason.replaceAll('_', ' ')}` : 'Thread suspended';
}

export const COMPACTED_TEXT = 'Context compacted';

const WAKE_LABELS: ReadonlyMap<string, string> = new Map([
  ['job_finished', 'Job finished'],
  ['timer', 'Timer fired'],
  ['automation_outcome', 'Automation reported'],
  ['subagent_finished', 'Subagent finished'],
]);

/** Says what woke the thread. */
export function wakeText(source: string, isSubagent: boolean): string {
  // The event doesn't name the sender. A subagent gets messages only from its parent, and its parent only from
  // subagents.
  if (source === 'peer_message') return isSubagent ? 'Parent replied' : 'Subagent replied';
  return WAKE_LABELS.get(source) ?? 'Woke up';
}
