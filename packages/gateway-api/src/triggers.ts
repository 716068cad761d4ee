import { apiPath, query } from './api-path';
import type { HttpPort } from './http-port';
import { nullable, nullableString, parseEnvelope, uuid, writtenAt } from './wire';
import { z } from './z';

export const RecurrenceSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('interval'), every_seconds: z.number() }),
  z.object({ kind: z.literal('cron'), expr: z.string(), tz: z.string() }),
]);
export type Recurrence = z.infer<typeof RecurrenceSchema>;

const optionalNumber = z.number().nullish();

/** Null for a kind from a newer gateway: the trigger itself still shows. */
const TriggerDetailsSchema = z
  .discriminatedUnion('kind', [
    z.object({
      kind: z.literal('timer'),
      title: nullableString,
      note: nullableString,
      recurrence: nullable(RecurrenceSchema),
    }),
    z.object({
      kind: z.literal('device_online'),
      device_id: uuid,
      device_slug: nullableString,
      note: nullableString,
    }),
    z.object({
      kind: z.literal('job_output_advanced'),
      job_handle: z.string(),
      thresholds: z.object({
        stdout_bytes: optionalNumber,
        stdout_lines: optionalNumber,
        stderr_bytes: optionalNumber,
        stderr_lines: optionalNumber,
      }),
    }),
  ])
  .nullable()
  .catch(null);

/** What wakes a thread: a time, a device that comes online, or the output of a job. */
export const VTriggerSchema = z
  .object({
    id: uuid,
    task_id: uuid,
    kind: z.string(),
    // A status from a newer gateway counts as ended. That is safe: lists of live triggers then leave the trigger out.
    status: z.enum(['armed', 'fired', 'delivered', 'cancelled']).catch('cancelled'),
    deadline: nullableString,
    details: TriggerDetailsSchema,
    updated_at: writtenAt,
  })
  .transform(({ details, ...wire }) => ({
    id: wire.id,
    threadId: wire.task_id,
    kind: wire.kind,
    status: wire.status,
    /** When a timer fires. */
    deadline: wire.deadline,
    title: details?.kind === 'timer' ? details.title : null,
    note: details && 'note' in details ? details.note : null,
    /** Null for a timer that fires once. */
    recurrence: details?.kind === 'timer' ? details.recurrence : null,
    jobWatch:
      details?.kind === 'job_output_advanced'
        ? { jobHandle: details.job_handle, thresholds: details.thresholds }
        : null,
    deviceWake:
      details?.kind === 'device_online' ? { deviceId: details.device_id, deviceSlug: details.device_slug } : null,
    updatedAt: wire.updated_at,
  }));
export type VTrigger = z.infer<typeof VTriggerSchema>;

/** Returns the triggers of one thread, or all of the user's. */
async function list(http: HttpPort, { threadId }: { threadId?: string } = {}): Promise<VTrigger[]> {
  const json = await http.json('GET', `/api/triggers${query({ task_id: threadId })}`);
  return parseEnvelope(json, 'triggers', z.array(VTriggerSchema));
}

async function cancel(http: HttpPort, id: string): Promise<VTrigger> {
  return parseEnvelope(await http.json('POST', apiPath`/api/triggers/${id}/cancel`), 'trigger', VTriggerSchema);
}

export const triggers = Object.freeze({ VTriggerSchema, RecurrenceSchema, cancel, list });
