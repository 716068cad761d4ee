import { randomUUID } from 'node:crypto';
import type { Gateway } from '../frame/gateway';
import { Records } from '../frame/records';
import type { Threads } from './threads';

/** How often something happens again. */
export type Recurrence = { kind: 'interval'; every_seconds: number } | { kind: 'cron'; expr: string; tz: string };

export interface Thresholds {
  stdout_bytes?: number;
  stdout_lines?: number;
  stderr_bytes?: number;
  stderr_lines?: number;
}

type TriggerDetails =
  | { kind: 'timer'; title: string | null; note: string | null; recurrence: Recurrence | null }
  | { kind: 'device_online'; device_id: string; device_slug: string | null; note: string | null }
  | { kind: 'job_output_advanced'; job_handle: string; thresholds: Thresholds };

/** What a thread waits for to go on by itself. */
export interface Trigger {
  id: string;
  task_id: string;
  kind: TriggerDetails['kind'];
  status: 'armed' | 'fired' | 'delivered' | 'cancelled';
  /** When a timer fires. */
  deadline: string | null;
  details: TriggerDetails;
  updated_at: string;
}

export class Triggers {
  readonly records: Records<Trigger>;

  constructor({ store, users }: Gateway, threads: Threads) {
    this.records = new Records<Trigger>(store, users, {
      name: 'triggers',
      id: (trigger) => trigger.id,
      missing: ['TRIGGER_NOT_FOUND', 'This timer no longer exists.'],
      updated: (trigger) => ({ type: 'trigger.updated', trigger }),
      removed: (trigger) => ({ type: 'trigger.updated', trigger: { ...trigger, status: 'cancelled' } }),
    });
    this.records.belongTo(threads.records, ({ task_id }) => task_id);
  }

  arm(userId: string, task_id: string, details: TriggerDetails, deadline: string | null = null) {
    this.records.put(userId, { id: randomUUID(), task_id, kind: details.kind, status: 'armed', deadline, details });
  }

  cancel(userId: string, id: string): Trigger {
    const trigger = this.records.get(userId, id);
    return trigger.status === 'armed' ? this.records.change(userId, id, { status: 'cancelled' }) : trigger;
  }

  /** A job that has ended writes no more. */
  endWatches(userId: string, job: { handle: string; origin_task_id: string }) {
    for (const { id, task_id, details } of this.records.list(userId)) {
      const isWatch = details.kind === 'job_output_advanced' && details.job_handle === job.handle;
      if (isWatch && task_id === job.origin_task_id) this.cancel(userId, id);
    }
  }
}

export function serveTriggers({ http }: Gateway, triggers: Triggers) {
  http.on('GET /api/triggers', ({ query }, { userId }) => {
    const threadId = query.get('task_id');
    return { triggers: triggers.records.list(userId).filter(({ task_id }) => !threadId || task_id === threadId) };
  });

  http.on('POST /api/triggers/{id}/cancel', ({ params }, { userId }) => ({
    trigger: triggers.cancel(userId, params.id),
  }));
}
