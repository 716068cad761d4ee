import { BlobRefSchema } from './blobs';
import { nullable, nullableString, uuid } from './wire';
import { z } from './z';

// What a tool's result says besides its text, so that the client can show more than text.

/** Where a file edit landed. */
export const EditFileMetadataSchema = z
  .object({ type: z.literal('edit_file'), start_line: z.int(), replacements: z.int(), path: z.string() })
  .transform((wire) => ({
    type: wire.type,
    startLine: wire.start_line,
    replacements: wire.replacements,
    path: wire.path,
  }));

export const AskUserMetadataSchema = z.object({ type: z.literal('ask_user'), answers: z.array(z.string()) });

export const SpawnAgentMetadataSchema = z
  .object({ type: z.literal('spawn_agent'), child_task_id: uuid, agent_name: z.string() })
  .transform((wire) => ({ type: wire.type, childThreadId: wire.child_task_id, agentName: wire.agent_name }));

/**
 * A shell command. Once it has finished, `stdout` and `stderr` hold the tail of what it wrote and the totals its full
 * size; a command that runs on as a job has none of them here.
 */
export const BashMetadataSchema = z
  .object({
    type: z.literal('bash'),
    exit_code: z.int(),
    output_truncated: z.boolean(),
    duration_ms: z.int(),
    stdout: nullableString,
    stderr: nullableString,
    stdout_total_bytes: nullable(z.int()),
    stderr_total_bytes: nullable(z.int()),
  })
  .transform((wire) => ({
    type: wire.type,
    exitCode: wire.exit_code,
    outputTruncated: wire.output_truncated,
    durationMs: wire.duration_ms,
    stdout: wire.stdout,
    stderr: wire.stderr,
    stdoutTotalBytes: wire.stdout_total_bytes,
    stderrTotalBytes: wire.stderr_total_bytes,
  }));
export type BashMetadata = z.infer<typeof BashMetadataSchema>;

export const WebSearchHitSchema = z.object({
  /** The id by which the agent's text cites this source. */
  cite_id: z.string().optional(),
  title: z.string(),
  url: z.string(),
  highlights: z.array(z.string()).default([]),
  image: z.string().nullish().catch(null),
});
export type WebSearchHit = z.infer<typeof WebSearchHitSchema>;

export const WebSearchMetadataSchema = z.object({
  type: z.literal('web_search'),
  query: z.string(),
  results: z.array(WebSearchHitSchema),
});

const SNIPPET_LENGTH = 300;

export const WebFetchPageSchema = z
  .object({
    cite_id: z.string().optional(),
    title: z.string(),
    url: z.string(),
    snippet: z.string().optional(),
    highlights: z.array(z.string()).optional(),
    text: z.string().optional(),
    image: z.string().nullable().catch(null),
    error: z.string().nullable().catch(null),
  })
  .transform((wire) => ({
    cite_id: wire.cite_id,
    title: wire.title,
    url: wire.url,
    snippet: (wire.snippet || wire.highlights?.[0] || wire.text || '').slice(0, SNIPPET_LENGTH),
    image: wire.image,
    error: wire.error,
  }));

export const WebFetchMetadataSchema = z.object({ type: z.literal('web_fetch'), pages: z.array(WebFetchPageSchema) });

/** Where the citable items lie in a structured result. */
export const CitableHintSchema = z.object({
  /** The kind under which the items are cited. */
  kind: z.string(),
  /** The members that lead from the result to the list of items, or to a single one. */
  item_path: z.array(z.string()).default([]),
  id_field: z.string(),
});
export type CitableHint = z.infer<typeof CitableHintSchema>;

export const McpStructuredMetadataSchema = z.object({
  type: z.literal('mcp_structured'),
  tool: z.string(),
  structured: z.record(z.string(), z.unknown()),
  handle: z.string().optional(),
  citation: CitableHintSchema.nullable().catch(null),
});

/** The thread and project whose virtual files the call was about. */
export const ThreadVfsMetadataSchema = z
  .object({ type: z.literal('thread_vfs'), task_id: nullableString, project_id: nullableString })
  .transform((wire) => ({ type: wire.type, threadId: wire.task_id, projectId: wire.project_id }));

/** What the agent asks the client to show. */
export const OpenTargetSchema = z.union([
  z
    .object({ kind: z.enum(['file', 'directory']), device_id: nullable(uuid), path: z.string() })
    .transform((wire) => ({ surface: wire.kind, deviceId: wire.device_id, path: wire.path })),
  z
    .object({ kind: z.literal('blob'), blob_id: uuid, name: z.string(), mime_type: z.string() })
    .transform((wire) => ({ surface: wire.kind, blobId: wire.blob_id, name: wire.name, mimeType: wire.mime_type })),
  z
    .object({ kind: z.literal('memory_note'), path: z.string() })
    .transform((wire) => ({ surface: 'memoryNote' as const, path: wire.path })),
]);
export type OpenTarget = z.infer<typeof OpenTargetSchema>;

export const OpenMetadataSchema = z.object({ type: z.literal('open'), target: OpenTargetSchema });

export const StringMetadataSchema = z.object({ type: z.literal('string') });

export const FileReadMetadataSchema = z
  .object({
    type: z.literal('file_read'),
    device_id: uuid,
    path: z.string(),
    /** The version that was read. */
    read_token: z.string().nullable().catch(null),
  })
  .transform((wire) => ({
    type: wire.type,
    deviceId: wire.device_id,
    path: wire.path,
    readToken: wire.read_token,
  }));

export const ImageMetadataSchema = z.object({ type: z.literal('image'), path: z.string(), blob: BlobRefSchema });

export const BlobMetadataSchema = z.object({ type: z.literal('blob'), blobs: z.array(BlobRefSchema) });

export const SpawnJobMetadataSchema = z.object({ type: z.literal('spawn_job'), handle: z.string() });

export const ScheduleJobMetadataSchema = z
  .object({ type: z.literal('schedule_job'), automation_id: uuid })
  .transform((wire) => ({ type: wire.type, automationId: wire.automation_id }));

export const FindIntegrationMatchSchema = z.object({
  slug: z.string(),
  display_name: z.string(),
  description: z.string(),
  connected: z.boolean(),
  source: z.enum(['catalog', 'custom']),
  auth_mode: z.enum(['oauth', 'static_headers']),
});

export const FindIntegrationMetadataSchema = z.object({
  type: z.literal('find_integration'),
  query: z.string(),
  matches: z.array(FindIntegrationMatchSchema),
});

/** Fails for a type that only a newer gateway knows. Schemas that contain this one decide what happens then. */
export const ToolResultMetadataSchema = z.discriminatedUnion('type', [
  EditFileMetadataSchema,
  AskUserMetadataSchema,
  SpawnAgentMetadataSchema,
  BashMetadataSchema,
  WebSearchMetadataSchema,
  WebFetchMetadataSchema,
  McpStructuredMetadataSchema,
  ThreadVfsMetadataSchema,
  OpenMetadataSchema,
  StringMetadataSchema,
  FileReadMetadataSchema,
  ImageMetadataSchema,
  BlobMetadataSchema,
  SpawnJobMetadataSchema,
  ScheduleJobMetadataSchema,
  FindIntegrationMetadataSchema,
]);
export type ToolResultMetadata = z.infer<typeof ToolResultMetadataSchema>;
