import type { Gateway } from '../frame/gateway';
import { Records } from '../frame/records';
import type { Threads } from './threads';
import type { Recurrence } from './triggers';

/** A command that runs on a device on a schedule, and tells its thread how that went. */
export interface Automation {
  id: string;
  task_id: string;
  handle: string;
  command: string;
  /** The slug of the device that runs it. */
  device: string;
  title: string;
  note: string | null;
  /** Whether its thread hears of every run, or of failures alone. */
  wake_on_exit: 'always' | 'failure';
  recurrence: Recurrence | null;
  running_job_handle: string | null;
  next_run_at: string | null;
  consecutive_failures: number;
  runs_since_wake: number;
  ok_since_wake: number;
  runs_total: number;
  last_run_at: string | null;
  updated_at: string;
}

export type Automations = Records<Automation>;

export function serveAutomations({ http, store, users }: Gateway, threads: Threads): Automations {
  const records = new Records<Automation>(store, users, {
    name: 'automations',
    id: (automation) => automation.id,
    missing: ['AUTOMATION_NOT_FOUND', 'This automation no longer exists.'],
    updated: (automation) => ({ type: 'automation.updated', automation }),
    removed: ({ id, task_id }) => ({ type: 'automation.removed', automation_id: id, task_id }),
  });
  records.belongTo(threads.records, ({ task_id }) => task_id);

  http.on('GET /api/automations', ({ query }, { userId }) => {
    const threadId = query.get('task_id');
    return { automations: records.list(userId).filter(({ task_id }) => !threadId || task_id === threadId) };
  });

  http.on('POST /api/automations/{id}/cancel', ({ params }, { userId }) => {
    const automation = records.get(userId, params.id);
    records.remove(userId, params.id);
    return { automation };
  });

  return records;
}
