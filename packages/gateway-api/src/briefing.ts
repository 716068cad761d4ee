/*
 * Reads the daily briefing, starts a new one and edits its to-do list through the gateway's
 * dashboard endpoints. The JSON of a reply goes through a schema that checks it and renames its
 * members, so callers see `threadId` where the wire has `task_id` or `taskId`. Nothing is kept
 * between calls; whoever calls holds the result.
 */
import { apiPath } from './api-path';
import type { HttpPort } from './http-port';
import { nullable, nullableString, parseEnvelope } from './wire';
import { z } from './z';

// The daily briefing, which a thread of the agent writes, and its to-dos.

const TodoBucketSchema = z.enum(['active', 'completed', 'recently_deleted']);

/**
 * Null and a missing member read alike for the four optional members: both become undefined. An
 * empty string stays, since `??` replaces only null and undefined.
 */
export const TodoItemSchema = z
  .object({
    id: z.string(),
    text: z.string(),
    source: z.enum(['user', 'suggested']),
    bucket: TodoBucketSchema,
    pinned: z.boolean(),
    detail: z.string().nullish(),
    origin: z.string().nullish(),
    who: z.string().nullish(),
    taskId: z.string().nullish(), // the only member that the gateway writes in camelCase
  })
  .transform((wire) => ({
    id: wire.id,
    text: wire.text,
    /** Who had the idea. */
    source: wire.source,
    bucket: wire.bucket,
    pinned: wire.pinned,
    detail: wire.detail ?? undefined,
    /** Where it came up, and whom it concerns. */
    origin: wire.origin ?? undefined,
    who: wire.who ?? undefined,
    threadId: wire.taskId ?? undefined,
  }));
export type TodoItem = z.infer<typeof TodoItemSchema>;
/**
 * These four members have the same names on the wire, which is why `patchTodo` can send a patch
 * unchanged. A member such as `threadId` would have to be renamed first.
 */
export type TodoPatch = Partial<Pick<TodoItem, 'text' | 'detail' | 'bucket' | 'pinned'>>;

/** Something that the briefing's text refers to. */
export const CitationSchema = z.object({ kind: z.string(), id: z.string(), data: z.record(z.string(), z.unknown()) });

/**
 * Missing citations become an empty list, but a single to-do that doesn't fit its schema fails the
 * whole briefing.
 */
export const BriefingSchema = z.object({
  lede: z.string(),
  todos: z.array(TodoItemSchema),
  citations: z.array(CitationSchema).default([]),
});
export type Briefing = z.infer<typeof BriefingSchema>;

/**
 * A status outside this list reads as 'pending', so one that the client doesn't know can't fail
 * the whole reply.
 */
export const BriefingStatusSchema = z
  .enum(['pending', 'running', 'completed', 'failed', 'cancelled', 'suspended'])
  .catch('pending');
export type BriefingStatus = z.infer<typeof BriefingStatusSchema>;

/** All null before the first briefing. */
export const LatestResponseSchema = z
  .object({
    briefing_id: nullableString,
    task_id: nullableString,
    status: nullable(BriefingStatusSchema),
    briefing: nullable(BriefingSchema),
    created_at: nullableString,
    completed_at: nullableString,
  })
  .transform((wire) => ({
    briefingId: wire.briefing_id,
    threadId: wire.task_id,
    status: wire.status,
    briefing: wire.briefing,
    createdAt: wire.created_at,
    completedAt: wire.completed_at,
  }));
type LatestBriefing = z.infer<typeof LatestResponseSchema>;

export const RefreshResponseSchema = z
  .object({ briefing_id: z.string(), task_id: z.string(), status: BriefingStatusSchema })
  .transform((wire) => ({ briefingId: wire.briefing_id, threadId: wire.task_id, status: wire.status }));

async function getLatest(http: HttpPort): Promise<LatestBriefing> {
  return LatestResponseSchema.parse(await http.json('GET', '/api/dashboard/latest'));
}

/** Starts a new briefing. */
async function refresh(http: HttpPort) {
  return RefreshResponseSchema.parse(await http.json('POST', '/api/dashboard/refresh'));
}

/** Returns the whole list, as `patchTodo` does. */
async function addTodo(http: HttpPort, text: string, detail?: string | null): Promise<TodoItem[]> {
  // `||` rather than `??`, so that an empty detail counts as none, just as null does.
  const json = await http.json('POST', '/api/dashboard/todos', { text, detail: detail || undefined });
  return parseEnvelope(json, 'todos', z.array(TodoItemSchema));
}

async function patchTodo(http: HttpPort, id: string, patch: TodoPatch): Promise<TodoItem[]> {
  const json = await http.json('PATCH', apiPath`/api/dashboard/todos/${id}`, patch);
  return parseEnvelope(json, 'todos', z.array(TodoItemSchema));
}

export const dashboard = Object.freeze({ addTodo, getLatest, patchTodo, refresh });
