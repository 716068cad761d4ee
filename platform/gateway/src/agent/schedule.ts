/*
 * Keeps a single timer for whatever is due next among all people's triggers and automations. Each
 * change to triggers, automations or devices works out the plans anew and replaces the timer. When
 * it fires, the plans that are due are carried out and the next wait begins. Plans are never
 * stored but derived from the records, so an act has to change its record, or it would be due
 * again at once.
 */
import type { Automation } from '../resources/automations';
import type { Device } from '../resources/devices';
import { people } from '../resources/people';
import { nextTime, type Trigger } from '../resources/triggers';
import { startCommand } from './commands';
import type { Work } from './conversation';

/** Limits a single wait, since the system's timers can't be set for more than 24 days. */
const LONGEST_WAIT_MS = 24 * 3_600_000;
const RETRY_MS = 10_000;

/**
 * Something to do, and when, in milliseconds since the epoch. A time in the past means that it is
 * due now.
 */
interface Plan {
  time: number;
  act(): void;
}

/** Fires timers and runs automations when they are due, or at the start if the gateway was off then. */
export class Schedule {
  /**
   * Cancels the current timer. It does nothing at first, so #wait can call it without a check.
   */
  #cancel = () => {};

  constructor(private readonly work: Work) {}

  start() {
    const { gateway, triggers, automations, devices, jobs } = this.work;
    triggers.records.onChange(() => this.#wait());
    automations.records.onChange(() => this.#wait());
    devices.records.onChange((userId, { is_online, device_id }) => {
      if (is_online) jobs.endLost(userId, device_id);
      this.#wait();
    });
    // The arrow function reads #cancel only when the gateway closes, and so stops the timer that
    // is set by then.
    gateway.closing.addEventListener('abort', () => this.#cancel());
    this.#wait();
  }

  #wait() {
    this.#cancel();
    const { clock, closing } = this.work.gateway;
    const times = this.#plans().map(({ time }) => time - clock.now());
    // With nothing planned no timer is needed, as a change to the records calls this again.
    if (times.length === 0 || closing.aborted) return;
    // Something due in three days gives a wait of 24 hours, after which #act finds nothing due and
    // waits again. Something overdue gives 0 instead of a negative wait.
    const wait = Math.max(0, Math.min(...times, LONGEST_WAIT_MS));
    this.#cancel = clock.after(wait, () => this.#act());
  }

  #act() {
    const { clock } = this.work.gateway;
    try {
      for (const { time, act } of this.#plans()) if (time <= clock.now()) act();
      this.#wait();
    } catch (error) {
      console.error('What was due could not be done:', error); // the disk may be full
      // Tries again after ten seconds, with plans worked out afresh from the records.
      this.#cancel = clock.after(RETRY_MS, () => this.#act());
    }
  }

  #plans(): Plan[] {
    const { triggers, automations, devices } = this.work;
    return people.flatMap(({ id: userId }) => {
      const online = devices.records.list(userId).filter((device) => device.is_online);
      return [
        ...triggers.records.list(userId).flatMap((trigger) => this.#planWakeUp(userId, trigger, online)),
        ...automations.records.list(userId).flatMap((automation) => this.#planRun(userId, automation, online)),
      ];
    });
  }

  #planWakeUp(userId: string, trigger: Trigger, online: readonly Device[]): Plan[] {
    const { gateway, triggers } = this.work;
    const { status, deadline, details } = trigger;
    if (status !== 'armed') return [];
    if (details.kind === 'timer' && deadline) {
      const act = () => triggers.fire(userId, trigger, [details.title, details.note]);
      return [{ time: Date.parse(deadline), act }];
    }
    if (details.kind === 'device_online' && online.some(({ device_id }) => device_id === details.device_id)) {
      const act = () => triggers.fire(userId, trigger, [`${details.device_slug} is connected`, details.note]);
      // Due at once, since the device is already online. While it is offline there is no plan, and
      // its return triggers a new look.
      return [{ time: gateway.clock.now(), act }];
    }
    return [];
  }

  /** An automation whose device is offline runs when that is back. */
  #planRun(userId: string, automation: Automation, online: readonly Device[]): Plan[] {
    const device = online.find(({ slug }) => slug === automation.device);
    // No plan while a run is still going, so runs of one automation don't overlap.
    if (!device || !automation.next_run_at || automation.running_job_handle) return [];
    return [{ time: Date.parse(automation.next_run_at), act: () => this.#run(userId, device, automation) }];
  }

  #run(userId: string, { device_id }: Device, automation: Automation) {
    const { gateway, automations, devices, jobs } = this.work;
    const { id, task_id, handle, command, recurrence, next_run_at, runs_total } = automation;
    const { clock } = gateway;
    const next = recurrence && next_run_at && nextTime(recurrence, Date.parse(next_run_at), clock.now());
    // Moved on before the job starts, so a start that fails isn't repeated for the same time.
    // Without a recurrence this becomes null, and the automation isn't planned again.
    automations.records.change(userId, id, { next_run_at: next ? clock.timestamp(next) : null });
    // Numbers the runs from 1: with two runs so far, the handle ends in "-3".
    const job = { handle: `${handle}-${runs_total + 1}`, command, device_id, automation_id: id };
    jobs.run(userId, { ...job, tool_use_id: null, origin_task_id: task_id }, (onOutput) =>
      startCommand(gateway, devices, { userId, deviceId: device_id }, command, { onOutput }),
    );
  }
}
