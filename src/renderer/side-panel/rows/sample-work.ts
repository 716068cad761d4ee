/*
 * Makes complete records for the gallery and tests. Each maker parses a raw record in the
 * gateway's own form, with snake-case fields, and then lays `rest` over the parsed result. A field
 * of `rest` therefore has its parsed name, such as `endedAt`, and is not checked by the schema.
 * Ids come from one counter shared by all makers, so they depend on how many were made before.
 */
import { type VAutomation, VAutomationSchema } from '@vorn/gateway-api/automations';
import { type VJob, VJobSchema } from '@vorn/gateway-api/jobs';
import { type VThread, VThreadSchema } from '@vorn/gateway-api/thread';
import { type VTrigger, VTriggerSchema } from '@vorn/gateway-api/triggers';

// Work of an agent, for the gallery and tests.

let count = 0;
/**
 * Counts up and pads to 12 digits: the first id ends in 000000000001.
 */
const nextId = () => `00000000-0000-4000-8000-${String(++count).padStart(12, '0')}`;

/** Makes a job. Its device isn't known unless `rest` has it. */
export function sampleJob(command: string, rest: Partial<VJob> = {}): VJob {
  // Has to come before the handle, which reads the counter that this raises. The first job made
  // gets `job-1`.
  const id = nextId();
  const job = VJobSchema.parse({
    id,
    handle: `job-${count}`,
    status: 'completed',
    inner: { tool_name: 'bash', tool_use_id: id, args: { command }, is_error: false },
    created_at: '2026-05-21T09:41:00Z',
    started_at: '2026-05-21T09:41:00Z',
    ended_at: '2026-05-21T09:41:09Z',
    updated_at: '2026-05-21T09:41:09Z',
  });
  // A shallow merge: an `inner` in `rest` replaces the whole of it, and an explicit null replaces
  // a default.
  return { ...job, ...rest };
}

/**
 * Took 2m 05s by default, from 09:41:00 to 09:43:05. Giving only a new status keeps that end, so
 * pass `completedAt: null` where the end matters.
 */
export function sampleSubagent(title: string, rest: Partial<VThread> = {}): VThread {
  const thread = VThreadSchema.parse({
    id: nextId(),
    status: 'completed',
    title,
    prompt: title,
    kind: 'subagent',
    model_id: 'tamsel-swift',
    created_at: '2026-05-21T09:41:00Z',
    updated_at: '2026-05-21T09:43:05Z',
    completed_at: '2026-05-21T09:43:05Z',
  });
  return { ...thread, ...rest };
}

/** Makes a timer that was set a minute ago. */
export function sampleTimer(title: string | null, deadline: string | null, rest: Partial<VTrigger> = {}): VTrigger {
  // Takes two ids from the counter, so the timer and its thread differ.
  const timer = VTriggerSchema.parse({
    id: nextId(),
    task_id: nextId(),
    kind: 'timer',
    status: 'armed',
    deadline,
    details: { kind: 'timer', title },
    updated_at: new Date(Date.now() - 60_000).toISOString(),
  });
  return { ...timer, ...rest };
}

/** Makes an automation that has not run yet. */
export function sampleAutomation(title: string, rest: Partial<VAutomation> = {}): VAutomation {
  // Repeats every 900 seconds, which is 15 minutes, with its counters at zero.
  const automation = VAutomationSchema.parse({
    id: nextId(),
    task_id: nextId(),
    handle: 'feed',
    command: 'node scripts/feed.js',
    device: 'harbour-1',
    title,
    wake_on_exit: 'always',
    recurrence: { kind: 'interval', every_seconds: 900 },
    consecutive_failures: 0,
    runs_since_wake: 0,
    ok_since_wake: 0,
    runs_total: 0,
    updated_at: '2026-05-21T09:41:00Z',
  });
  return { ...automation, ...rest };
}
