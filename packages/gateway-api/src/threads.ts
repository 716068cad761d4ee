import { apiPath, query } from './api-path';
import type { HttpPort } from './http-port';
import { type QueuedMessageInfo, QueuedMessageInfoSchema } from './queued-message';
import { fetchAllPages, LIST_PAGE_SIZE, type ParsedList, parseList, parsePage } from './read-lists';
import { type VThread, VThreadSchema } from './thread';
import { costMembers, readCost } from './thread-cost';
import { nullableString, uuid } from './wire';
import { z } from './z';

// The gateway calls a thread a task. What the calls change comes back over the live feed, so most replies are not read.

/** Auto, or a model with the reasoning that the user wants of it. */
export type ModelSelection = 'auto' | { id: string; thinking?: { enabled: boolean; effort?: string; pro?: boolean } };

/** A file that goes with a message: an uploaded one, a pasted text, or one that stays on its device. */
export type ServerFile =
  | { kind: 'blob'; name: string; blob_id: string }
  | { kind: 'paste'; name: string; text: string }
  | { kind: 'ref'; name: string; path: string; size?: number; mime_type?: string };

interface MessageInput {
  prompt: string;
  /** The id under which the message will stand in the thread's log. */
  clientEventId?: string;
  modelSelection?: ModelSelection;
  files?: readonly ServerFile[];
}

export interface NewThread extends MessageInput {
  /** Made by the client, which shows the thread before the gateway knows it. */
  id: string;
  projectId: string | null;
  workspaceId?: string | null;
  title?: string;
  /** Threads and to-dos of the briefing that the agent is to know about. */
  extraThreadIds?: readonly string[];
  extraTodoIds?: readonly string[];
}

export interface NewMessage extends MessageInput {
  /** Waits for the agent to finish, and does not start a turn. */
  queued?: boolean;
}

export interface QueuedMessageUpdate {
  prompt?: string;
  files?: readonly ServerFile[];
  /** Hands the message to the agent's running turn. */
  steer?: boolean;
  /** Set while the user edits the message: the agent then doesn't take it. */
  lock?: boolean;
  /** `before` and `after` name the queued message beside which this one goes. */
  before?: string;
  after?: string;
}

/** Events asked for in each page of the history while the feed catches up. */
export const BACKFILL_PAGE = 200;

export interface ThreadEventsQuery {
  afterSeq?: number;
  beforeSeq?: number;
  order?: 'asc' | 'desc';
  limit: number;
}

export const FeedbackRatingSchema = z.union([z.literal(-1), z.literal(0), z.literal(1)]);
export type FeedbackRating = z.infer<typeof FeedbackRatingSchema>;

/** What the user thinks of one of the agent's answers. */
export const FeedbackItemSchema = z
  .object({ event_id: uuid, rating: FeedbackRatingSchema, comment: z.string() })
  .transform((wire) => ({ eventId: wire.event_id, rating: wire.rating, comment: wire.comment }));
export type FeedbackItem = z.infer<typeof FeedbackItemSchema>;
export const ThreadFeedbackSchema = z.object({ feedback: z.array(FeedbackItemSchema) });

/** What one request to a model cost. */
export const ThreadCostItemSchema = z
  .object({ ...costMembers, request_id: uuid, api_message_id: nullableString, created_at: z.string() })
  .transform((wire) => ({
    ...readCost(wire),
    requestId: wire.request_id,
    apiMessageId: wire.api_message_id,
    createdAt: wire.created_at,
  }));
export type ThreadCostItem = z.infer<typeof ThreadCostItemSchema>;
export const ThreadCostsSchema = z.object({ costs: z.array(ThreadCostItemSchema) });

const ThreadReplySchema = z.object({
  task: z.unknown().optional(),
  /** The gateway sends the prompts beside the thread's record, not in it. */
  pending_prompts: z.array(z.unknown()).catch([]),
});

const ThreadEventsPageSchema = z
  .object({ events: z.array(z.unknown()).default([]), has_more: z.boolean().catch(false) })
  .transform((wire) => ({ events: wire.events, hasMore: wire.has_more }));

async function list(http: HttpPort, { limit }: { limit?: number } = {}): Promise<ParsedList<VThread>> {
  const json = await http.json('GET', `/api/tasks${query({ limit: limit || LIST_PAGE_SIZE })}`);
  return parsePage(json, 'tasks', VThreadSchema, 'threads');
}

async function listArchived(http: HttpPort, limit: number, offset: number) {
  const json = await http.json('GET', `/api/tasks${query({ archived: true, limit, offset })}`);
  const { total_count: totalCount } = z.object({ total_count: z.number().default(0) }).parse(json);
  return { parsed: parsePage(json, 'tasks', VThreadSchema, 'threads'), totalCount };
}

function listAll(http: HttpPort) {
  return fetchAllPages(
    async (offset, limit) => {
      const json = await http.json('GET', `/api/tasks${query({ limit, offset })}`);
      return parsePage(json, 'tasks', VThreadSchema, 'threads');
    },
    ({ id }) => id,
  );
}

async function create(http: HttpPort, thread: NewThread) {
  await http.json('POST', '/api/tasks', {
    id: thread.id,
    project_id: thread.projectId,
    workspace_id: thread.workspaceId,
    title: thread.title,
    extra_task_ids: thread.extraThreadIds,
    extra_todo_ids: thread.extraTodoIds,
    ...toMessageBody(thread),
  });
}

/** The thread's record and its open prompts, both as they came: the caller can still use parts of a broken record. */
async function get(http: HttpPort, threadId: string): Promise<{ task: unknown; pendingPrompts: unknown[] }> {
  const reply = await http.json('GET', apiPath`/api/tasks/${threadId}`);
  const { task = reply, pending_prompts } = ThreadReplySchema.parse(reply);
  return { task, pendingPrompts: pending_prompts };
}

/** The threads that this thread's agent has started. */
async function listChildren(http: HttpPort, threadId: string): Promise<ParsedList<VThread>> {
  const json = await http.json('GET', apiPath`/api/tasks/${threadId}/children`);
  const { children } = z.object({ children: z.array(z.unknown()) }).parse(json);
  return parseList(children, VThreadSchema, 'thread children');
}

async function cancel(http: HttpPort, threadId: string) {
  await http.json('POST', apiPath`/api/tasks/${threadId}/cancel`);
}

/** A null project takes the thread out of its project. */
async function patch(
  http: HttpPort,
  threadId: string,
  updates: { projectId?: string | null; title?: string },
): Promise<VThread | null> {
  const json = await http.json('PATCH', apiPath`/api/tasks/${threadId}`, {
    project_id: updates.projectId,
    title: updates.title,
  });
  return parseReply(json, z.object({ task: VThreadSchema }), 'thread patch')?.task ?? null;
}

async function sendMessage(http: HttpPort, threadId: string, message: NewMessage) {
  await http.json('POST', apiPath`/api/tasks/${threadId}/messages`, {
    ...toMessageBody(message),
    queued: message.queued,
  });
}

async function patchQueuedMessage(
  http: HttpPort,
  threadId: string,
  messageId: string,
  { prompt, files, steer, lock, before, after }: QueuedMessageUpdate,
  /** Idempotent: the update may be repeated until it has an answer. */
  { idempotent }: { idempotent?: boolean } = {},
): Promise<QueuedMessageInfo | null> {
  const path = apiPath`/api/tasks/${threadId}/messages/${messageId}`;
  const json = await http.json('PATCH', path, { prompt, files, steer, lock, before, after }, { idempotent });
  return parseReply(json, QueuedMessageInfoSchema, 'queued-message patch');
}

async function deleteQueuedMessage(http: HttpPort, threadId: string, messageId: string) {
  await http.json('DELETE', apiPath`/api/tasks/${threadId}/messages/${messageId}`);
}

/** A page of the thread's log. The events are as they came, since even one that cannot be read has its place in it. */
async function listEvents(http: HttpPort, threadId: string, { afterSeq, beforeSeq, order, limit }: ThreadEventsQuery) {
  const search = query({ after_seq: afterSeq, before_seq: beforeSeq, order, limit });
  return ThreadEventsPageSchema.parse(await http.json('GET', apiPath`/api/tasks/${threadId}/events` + search));
}

async function fetchThreadFeedback(http: HttpPort, threadId: string): Promise<FeedbackItem[]> {
  const json = await http.json('GET', apiPath`/api/tasks/${threadId}/feedback`);
  return parseReply(json, ThreadFeedbackSchema, 'feedback')?.feedback ?? [];
}

async function setFeedback(
  http: HttpPort,
  threadId: string,
  eventId: string,
  { rating, comment }: { rating: FeedbackRating; comment: string },
) {
  const path = apiPath`/api/tasks/${threadId}/feedback/${eventId}`;
  await http.json('PUT', path, { rating, comment }, { idempotent: true });
}

async function fetchThreadCosts(http: HttpPort, threadId: string): Promise<ThreadCostItem[]> {
  const json = await http.json('GET', apiPath`/api/tasks/${threadId}/costs`);
  return parseReply(json, ThreadCostsSchema, 'costs')?.costs ?? [];
}

function toMessageBody(input: MessageInput) {
  return {
    prompt: input.prompt,
    client_event_id: input.clientEventId,
    model_selection: input.modelSelection,
    files: input.files,
  };
}

/** Null, with a warning, for a reply that does not fit. */
function parseReply<T>(json: unknown, schema: z.ZodType<T>, name: string): T | null {
  const parsed = schema.safeParse(json);
  if (parsed.success) return parsed.data;
  console.warn(`[threads] malformed ${name} response`, parsed.error.issues);
  return null;
}

export const threads = Object.freeze({
  VThreadSchema,
  cancel,
  create,
  deleteQueuedMessage,
  fetchThreadCosts,
  fetchThreadFeedback,
  get,
  list,
  listAll,
  listArchived,
  listChildren,
  listEvents,
  patch,
  patchQueuedMessage,
  sendMessage,
  setFeedback,
});
