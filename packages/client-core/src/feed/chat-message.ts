import type { AttachmentBlock } from '@vorn/gateway-api/message-blocks';
import type { ToolCallInfo } from './tool-call-info';

/**
 * One row of a thread's transcript, which is a map from row id to row. A change replaces the row and the map, so
 * changes can be found by comparing objects.
 */
export interface ChatMessage {
  /**
   * The id of the event that the row shows. A sent message and its event in the log have the same id, and so do a
   * step's streamed text, its tool calls and its finished text.
   */
  id: string;
  kind: ChatMessageKind;
  /** Empty for tool rows. */
  content: string;
  threadId: string;
  timestamp: Date;
  /** Place in the thread's log; null while the row is only sent or streamed. Rows without one come last. */
  seq: number | null;
  modelId?: string | null;
  /** The model provider's id of the step, under which its costs are filed. */
  apiMessageId?: string | null;

  // Only user rows have these, and none of them is empty.
  attachments?: AttachmentBlock[];
  imageDataUrls?: string[];
  imageBlobs?: { blob_id: string; mime_type: string }[];
}

export type ChatMessageKind =
  | { type: 'user' }
  /** `aborted` is absent while the step is streamed. */
  | { type: 'agent'; aborted?: boolean }
  /** A step with tool calls; `agentMessage` is what it said besides. */
  | { type: 'tool'; toolCalls: ToolCallInfo[]; agentMessage: string | null }
  | { type: 'status'; kind: 'done' | 'cancelled' | 'suspended' | 'compacted' }
  /** Something woke the thread. */
  | { type: 'status'; kind: 'notification'; source: string }
  | { type: 'error' };

/** A thread's transcript, by row id. */
export type MessageMap = ReadonlyMap<string, ChatMessage>;
