import { apiPath, query } from './api-path';
import type { HttpPort } from './http-port';
import { RecurrenceSchema } from './triggers';
import { nullable, nullableString, parseEnvelope, uuid, writtenAt } from './wire';
import { z } from './z';

/** A command that runs repeatedly on a device, and wakes its thread after a failed run or after every run. */
export const VAutomationSchema = z
  .object({
    id: uuid,
    task_id: uuid,
    handle: z.string(),
    command: z.string(),
    device: z.string(),
    title: z.string(),
    note: nullableString,
    wake_on_exit: z.enum(['always', 'failure']).catch('failure'),
    recurrence: nullable(RecurrenceSchema),
    running_job_handle: nullableString,
    next_run_at: nullableString,
    consecutive_failures: z.number(),
    runs_since_wake: z.number(),
    ok_since_wake: z.number(),
    runs_total: z.number(),
    last_run_at: nullableString,
    updated_at: writtenAt,
  })
  .transform((wire) => ({
    id: wire.id,
    threadId: wire.task_id,
    handle: wire.handle,
    command: wire.command,
    /** The device's slug. */
    device: wire.device,
    title: wire.title,
    note: wire.note,
    /** Whether every run wakes the thread, or only a failed one. */
    wakeOnExit: wire.wake_on_exit,
    recurrence: wire.recurrence,
    /** The job of the run that is under way. */
    runningJobHandle: wire.running_job_handle,
    nextRunAt: wire.next_run_at,
    consecutiveFailures: wire.consecutive_failures,
    runsSinceWake: wire.runs_since_wake,
    okSinceWake: wire.ok_since_wake,
    runsTotal: wire.runs_total,
    lastRunAt: wire.last_run_at,
    updatedAt: wire.updated_at,
  }));
export type VAutomation = z.infer<typeof VAutomationSchema>;

/** Returns the automations of one thread, or all of the user's. */
async function list(http: HttpPort, { threadId }: { threadId?: string } = {}): Promise<VAutomation[]> {
  const json = await http.json('GET', `/api/automations${query({ task_id: threadId })}`);
  return parseEnvelope(json, 'automations', z.array(VAutomationSchema));
}

async function cancel(http: HttpPort, id: string): Promise<VAutomation> {
  const json = await http.json('POST', apiPath`/api/automations/${id}/cancel`);
  return parseEnvelope(json, 'automation', VAutomationSchema);
}

export const automations = Object.freeze({ VAutomationSchema, cancel, list });
