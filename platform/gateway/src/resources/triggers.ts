/*
 * Keeps the triggers that wake threads and computes when repeating ones are due again. arm stores
 * a trigger; fire updates its record and then delivers its words to the thread; cancel and
 * endWatches withdraw those still armed. No timer is started here, so fire relies on its caller to
 * pick the moment.
 */
import type { Gateway } from '../server/gateway';
import { Records } from '../server/records';
import type { Threads } from './threads';

/** How often something happens again. */
export type Recurrence = { kind: 'interval'; every_seconds: number } | { kind: 'cron'; expr: string; tz: string };

/** Returns the next time after `now` at which something is due again that was due at `due`. */
export function nextTime(recurrence: Recurrence, due: number, now: number): number {
  // A cron time depends on the calendar alone, so the previous due time plays no part.
  if (recurrence.kind === 'cron') return nextCronTime(recurrence, now);
  const step = recurrence.every_seconds * 1000;
  // Stays in step with the original due time and skips repetitions that were missed. Due at 0 with
  // a step of 60,000 and now at 150,000, this gives 180,000. Adding 1 keeps the result after now:
  // at exactly 120,000 it is also 180,000, not 120,000.
  return due + Math.ceil((now + 1 - due) / step) * step;
}

const MINUTE_MS = 60_000;
const WEEK_MS = 7 * 24 * 60 * MINUTE_MS;
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

/** Reads only expressions that name a minute, an hour and perhaps a weekday, like "0 6 * * 6". */
function nextCronTime({ expr, tz }: { expr: string; tz: string }, now: number): number {
  // The day of the month and the month are skipped. "0 6 * * 6" becomes "Sat 06:00". With "*" as
  // weekday the name is empty, so "30 18 * * *" becomes " 18:30", which matches the end of any
  // day's text.
  const [minute = '', hour = '', , , weekday = ''] = expr.split(' ');
  const wanted = `${WEEKDAYS[Number(weekday)] ?? ''} ${hour.padStart(2, '0')}:${minute.padStart(2, '0')}`;
  const words = new Intl.DateTimeFormat('en-GB', {
    timeZone: tz,
    weekday: 'short',
    hour: '2-digit',
    minute: '2-digit',
  });
  // The first full minute after now. If now is itself a full minute, this is the next one.
  const first = Math.floor(now / MINUTE_MS + 1) * MINUTE_MS;
  // Tries minute by minute and compares local clock time, so a change to or from summer time needs
  // no arithmetic of its own.
  for (let at = first; at <= first + WEEK_MS; at += MINUTE_MS) {
    if (words.format(at).endsWith(wanted)) return at;
  }
  throw new Error(`This gateway can't read "${expr}".`);
}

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

/** An event that wakes a thread. */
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

  constructor(
    private readonly gateway: Gateway,
    private readonly threads: Threads,
  ) {
    this.records = new Records<Trigger>(gateway, {
      name: 'triggers',
      id: (trigger) => trigger.id,
      missing: ['TRIGGER_NOT_FOUND', 'This timer no longer exists.'],
      updated: (trigger) => ({ type: 'trigger.updated', trigger }),
      // Clients see a removed trigger as cancelled, whatever its status was.
      removed: (trigger) => ({ type: 'trigger.updated', trigger: { ...trigger, status: 'cancelled' } }),
    });
    this.records.belongTo(threads.records, ({ task_id }) => task_id);
  }

  arm(userId: string, task_id: string, details: TriggerDetails, deadline: string | null = null) {
    this.records.put(userId, {
      id: this.gateway.newId(),
      task_id,
      kind: details.kind,
      status: 'armed',
      deadline,
      details,
    });
  }

  /** Wakes the thread. A timer that repeats is armed again. */
  fire(userId: string, { id, task_id, deadline, details }: Trigger, words: readonly (string | null)[]) {
    const { clock } = this.gateway;
    const recurrence = details.kind === 'timer' && details.recurrence;
    // Counts from the old deadline, not from now, so an interval doesn't drift when a timer fires
    // late. The value is falsy for anything but a repeating timer with a deadline.
    const next = recurrence && deadline && nextTime(recurrence, Date.parse(deadline), clock.now());
    // A repeating timer stays armed and only gets a new deadline. The record changes before
    // delivery, so listeners that look it up find the new state.
    this.records.change(userId, id, next ? { deadline: clock.timestamp(next) } : { status: 'delivered' });
    // Drops empty parts: "Tea" and null give "Tea", without a colon.
    const text = words.filter(Boolean).join(': ');
    this.threads.deliver(userId, task_id, { source: details.kind, text, trigger_id: id });
  }

  cancel(userId: string, id: string): Trigger {
    const trigger = this.records.get(userId, id);
    // A trigger that is no longer armed is returned unchanged, so cancelling twice does no harm.
    return trigger.status === 'armed' ? this.records.change(userId, id, { status: 'cancelled' }) : trigger;
  }

  /** Cancels the triggers that wait for output of a job that has ended. */
  endWatches(userId: string, job: { handle: string; origin_task_id: string }) {
    for (const { id, task_id, details } of this.records.list(userId)) {
      const isWatch = details.kind === 'job_output_advanced' && details.job_handle === job.handle;
      // A watch of the same job that belongs to another thread stays armed.
      if (isWatch && task_id === job.origin_task_id) this.cancel(userId, id);
    }
  }
}

export function serveTriggers({ http }: Gateway, triggers: Triggers) {
  http.on('GET /api/triggers?task_id', ({ query }, { userId }) => {
    const threadId = query.get('task_id');
    // Without a thread id, all of the user's triggers are listed.
    return { triggers: triggers.records.list(userId).filter(({ task_id }) => !threadId || task_id === threadId) };
  });

  http.on('POST /api/triggers/{id}/cancel', ({ params }, { userId }) => ({
    trigger: triggers.cancel(userId, params.id),
  }));
}
