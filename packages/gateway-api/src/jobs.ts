import { apiPath, query } from './api-path';
import { monotonicNow } from './clock';
import type { HttpPort } from './http-port';
import { nextTask } from './next-task';
import { readLines } from './read-lines';
import { ToolCallViewSchema } from './tool-call';
import { nullable, nullableString, nullableUuid, parseEnvelope, uuid, writtenAt } from './wire';
import { z } from './z';

/** What the gateway kept of a job's output. */
export const JobOutputDescriptorSchema = z
  .object({
    /**
     * "tail": earlier output was discarded. "best_effort": some may be missing. "best_effort_capped": what came after the
     * limit is missing.
     */
    completeness: z.enum(['complete', 'tail', 'best_effort', 'best_effort_capped']),
    stdout_total_bytes: nullable(z.int()),
    stderr_total_bytes: nullable(z.int()),
    stdout_retained_bytes: nullable(z.int()),
  })
  .transform((wire) => ({
    completeness: wire.completeness,
    stdoutTotalBytes: wire.stdout_total_bytes,
    stderrTotalBytes: wire.stderr_total_bytes,
    stdoutRetainedBytes: wire.stdout_retained_bytes,
  }));
export type JobOutputDescriptor = z.infer<typeof JobOutputDescriptorSchema>;

const JobStatusSchema = z.enum(['pending', 'running', 'completed', 'cancelled', 'failed', 'unknown']).catch('unknown');
type JobStatus = z.infer<typeof JobStatusSchema>;

export const JOB_IN_FLIGHT_STATUSES: ReadonlySet<JobStatus> = new Set<JobStatus>(['pending', 'running']);

/** A tool call that runs in the background, outside the agent's turn. */
export const VJobSchema = z
  .object({
    id: uuid,
    handle: z.string(),
    tool_use_id: nullableString,
    origin_task_id: nullableUuid,
    automation_id: nullableUuid,
    status: JobStatusSchema,
    inner: ToolCallViewSchema,
    timeout_seconds: nullable(z.int()),
    created_at: z.string(),
    started_at: nullableString,
    ended_at: nullableString,
    updated_at: writtenAt,
    output_record: JobOutputDescriptorSchema.nullable().catch(null),
  })
  .transform((wire) => ({
    id: wire.id,
    /** The short name by which triggers and automations call it. */
    handle: wire.handle,
    toolUseId: wire.tool_use_id,
    /** The thread whose agent started it. */
    originThreadId: wire.origin_task_id,
    /** The automation of which this is a run. */
    automationId: wire.automation_id,
    status: wire.status,
    inner: wire.inner,
    timeoutSeconds: wire.timeout_seconds,
    createdAt: wire.created_at,
    startedAt: wire.started_at,
    endedAt: wire.ended_at,
    updatedAt: wire.updated_at,
    outputRecord: wire.output_record,
  }));
export type VJob = z.infer<typeof VJobSchema>;

/** A stretch of a job's output, and the byte at which it begins within the whole. */
export const JobOutputFrameSchema = z.object({ offset: z.int().min(0), text: z.string() });
export type JobOutputFrame = z.infer<typeof JobOutputFrameSchema>;

interface JobFilters {
  threadId?: string;
  automationId?: string;
  status?: readonly JobStatus[];
  limit?: number;
}

export interface JobOutputOptions {
  /** The byte from which to go on. */
  offset?: number;
  signal?: AbortSignal;
  /** Called when the gateway replies, and whenever output arrives, even if it is only a part of a frame. */
  onNews?: () => void;
}

async function list(http: HttpPort, filters: JobFilters = {}): Promise<VJob[]> {
  const { threadId, automationId, status, limit } = filters;
  const search = query({ task_id: threadId, automation_id: automationId, status, limit });
  return parseEnvelope(await http.json('GET', `/api/jobs${search}`), 'jobs', z.array(VJobSchema));
}

async function get(http: HttpPort, id: string): Promise<VJob> {
  return parseEnvelope(await http.json('GET', apiPath`/api/jobs/${id}`), 'job', VJobSchema);
}

async function cancel(http: HttpPort, id: string): Promise<VJob> {
  return parseEnvelope(await http.json('POST', apiPath`/api/jobs/${id}/cancel`), 'job', VJobSchema);
}

/** Returns the output as bytes. */
async function* streamOutput(
  http: HttpPort,
  jobId: string,
  { offset, signal }: JobOutputOptions = {},
): AsyncGenerator<Uint8Array> {
  yield* http.stream(apiPath`/api/jobs/${jobId}/output` + query({ offset: offset || null }), signal);
}

/** Returns the output in frames, each as soon as it has arrived. A line that is no frame ends the stream with an error. */
async function* streamOutputFrames(
  http: HttpPort,
  jobId: string,
  { offset, signal, onNews }: JobOutputOptions = {},
): AsyncGenerator<JobOutputFrame> {
  const path = apiPath`/api/jobs/${jobId}/output` + query({ format: 'ndjson', offset: offset || null });
  for await (const line of withRests(readLines(withRests(http.stream(path, signal, onNews))))) {
    yield JobOutputFrameSchema.parse(JSON.parse(line));
  }
}

const TURN_MS = 8;

/** Pauses between items when needed, so that megabytes of output that have already arrived don't block the window. */
async function* withRests<Item>(items: AsyncIterable<Item>): AsyncGenerator<Item> {
  let end = monotonicNow() + TURN_MS;
  for await (const item of items) {
    yield item;
    if (monotonicNow() < end) continue;
    await nextTask();
    end = monotonicNow() + TURN_MS;
  }
}

export const jobs = Object.freeze({
  VJobSchema,
  JOB_IN_FLIGHT_STATUSES,
  JobOutputDescriptorSchema,
  JobOutputFrameSchema,
  ToolCallViewSchema,
  cancel,
  get,
  list,
  streamOutput,
  streamOutputFrames,
});
