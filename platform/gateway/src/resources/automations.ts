/*
 * Keeps the scheduled commands of each user as records tied to a thread, and serves a list of them
 * and a way to cancel one. `add` stores a record with its counters at zero, and `countRun` moves
 * those counters when a run has ended. The result of `countRun` decides about waking the thread,
 * so it has to be called once for each ended run.
 */
import type { Gateway } from '../server/gateway';
import { Records } from '../server/records';
import type { Threads } from './threads';
import type { Recurrence } from './triggers';

/** A command that runs on a device by a schedule, and reports its runs to a thread. */
export interface Automation {
  id: string;
  task_id: string;
  handle: string;
  command: string;
  /** The slug of the device that runs it. */
  device: string;
  title: string;
  note: string | null;
  /** Whether every run wakes the thread, or only a failed one. */
  wake_on_exit: 'always' | 'failure';
  recurrence: Recurrence | null;
  /**
   * Set back to null by `countRun`, whether the run succeeded or failed.
   */
  running_job_handle: string | null;
  next_run_at: string | null;
  /**
   * One success sets this back to 0, even if that run wakes nobody.
   */
  consecutive_failures: number;
  /**
   * The run that wakes the thread isn't counted itself: it sets this to 0.
   */
  runs_since_wake: number;
  /**
   * Only successful runs can pass unheard, so `countRun` moves this in step with
   * `runs_since_wake`.
   */
  ok_since_wake: number;
  runs_total: number;
  last_run_at: string | null;
  updated_at: string;
}

/**
 * The parameter type of `add` leaves out the keys of this object, so callers can't set a field
 * that is listed here.
 */
const newAutomation = {
  running_job_handle: null,
  consecutive_failures: 0,
  runs_since_wake: 0,
  ok_since_wake: 0,
  runs_total: 0,
  last_run_at: null,
} as const;

export class Automations {
  readonly records: Records<Automation>;

  constructor(
    private readonly gateway: Gateway,
    threads: Threads,
  ) {
    this.records = new Records<Automation>(gateway, {
      name: 'automations',
      id: (automation) => automation.id,
      missing: ['AUTOMATION_NOT_FOUND', 'This automation no longer exists.'],
      updated: (automation) => ({ type: 'automation.updated', automation }),
      removed: ({ id, task_id }) => ({ type: 'automation.removed', automation_id: id, task_id }),
    });
    this.records.belongTo(threads.records, ({ task_id }) => task_id);
  }

  add(userId: string, content: Omit<Automation, keyof typeof newAutomation | 'id' | 'updated_at'>): Automation {
    return this.records.put(userId, { ...newAutomation, ...content, id: this.gateway.newId() });
  }

  /** Records a run that has ended. Returns whether it wakes the thread. */
  countRun(userId: string, id: string, isOk: boolean): boolean {
    // The automation may have been cancelled during its run. Then nothing is counted and nobody is
    // woken.
    const automation = this.records.find(userId, id);
    if (!automation) return false;
    // With `wake_on_exit: 'failure'`, two successes and then a failure return false, false, true.
    // Meanwhile `runs_since_wake` goes 1, 2, 0 and `consecutive_failures` goes 0, 0, 1. A caller
    // that wants to tell how many runs went unheard must read the counters before this call.
    const isHeard = !isOk || automation.wake_on_exit === 'always';
    this.records.change(userId, id, {
      running_job_handle: null,
      consecutive_failures: isOk ? 0 : automation.consecutive_failures + 1,
      runs_since_wake: isHeard ? 0 : automation.runs_since_wake + 1,
      ok_since_wake: isHeard ? 0 : automation.ok_since_wake + 1,
      runs_total: automation.runs_total + 1,
      last_run_at: this.gateway.clock.timestamp(),
    });
    return isHeard;
  }
}

export function serveAutomations({ http }: Gateway, { records }: Automations) {
  http.on('GET /api/automations?task_id', ({ query }, { userId }) => {
    // A missing or empty `task_id` lists the automations of all the user's threads.
    const threadId = query.get('task_id');
    return { automations: records.list(userId).filter(({ task_id }) => !threadId || task_id === threadId) };
  });

  http.on('POST /api/automations/{id}/cancel', ({ params }, { userId }) => {
    // Read before the removal, because the reply carries the record as it was.
    const automation = records.get(userId, params.id);
    records.remove(userId, params.id);
    return { automation };
  });
}
