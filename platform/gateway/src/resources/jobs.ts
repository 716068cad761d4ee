/*
 * Keeps a record of each background command from start to end, and serves these records and their
 * output over HTTP. A job is recorded as running before its process begins, because the process
 * writes its output under the job's id. An exit, a cancellation and a device restart all lead to
 * `end`, which settles the record, wakes those who follow the output and reports to the thread. An
 * entry in the map of processes means that an exit is still awaited; once it is gone, a later exit
 * changes nothing.
 */
import { latestFirst } from '../server/clock';
import type { JsonObject } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { Reply } from '../server/http';
import { numberFrom, pageOf } from '../server/pages';
import { Records } from '../server/records';
import type { Automations } from './automations';
import { JobOutput } from './job-output';
import type { Threads } from './threads';
import type { Triggers } from './triggers';

/** A command that runs in the background, independently of its thread. */
export interface Job {
  id: string;
  /** The name by which the agent refers to it. */
  handle: string;
  /** The tool call that started it. */
  tool_use_id: string | null;
  origin_task_id: string;
  automation_id: string | null;
  status: 'pending' | 'running' | 'completed' | 'cancelled' | 'failed';
  inner: {
    tool_name: string;
    tool_use_id: string | null;
    args: JsonObject;
    target: { type: 'single'; device_id: string };
    result: string | null;
    is_error: boolean;
    result_metadata: object | null;
  };
  timeout_seconds: number | null;
  created_at: string;
  started_at: string;
  ended_at: string | null;
  /**
   * Null until `end` fills it in with byte counts and how complete the output is.
   */
  output_record: object | null;
  updated_at: string;
}

type NewJob = Pick<Job, 'handle' | 'tool_use_id' | 'origin_task_id'> &
  Partial<Pick<Job, 'automation_id'>> & { device_id: string; command: string };

/** The last part of a command's output. */
export interface CommandOutput {
  segments: { channel: 'stdout' | 'stderr'; text: string }[];
  stdout_total_bytes: number;
  stderr_total_bytes: number;
  truncated: boolean;
}

export interface CommandEnd {
  exit_code: number;
  /** Null if the device could not report it, as after a lost connection. */
  output: CommandOutput | null;
}

/** A running command on a device. */
export interface Process {
  /** Never rejects. Errors are part of the output, as in a terminal. */
  end: Promise<CommandEnd>;
  stop(): void;
}

/**
 * The other three statuses are final: `end` returns such a job unchanged.
 */
export const isInFlight = ({ status }: Job) => status === 'pending' || status === 'running';

export class Jobs {
  readonly records: Records<Job>;
  readonly output: JobOutput;
  /**
   * By job id, and only in memory. A stored job can therefore be in flight without an entry here,
   * which is how `endLost` recognises it.
   */
  readonly #processes = new Map<string, Process>();

  constructor(
    private readonly gateway: Gateway,
    private readonly threads: Threads,
    private readonly triggers: Triggers,
    private readonly automations: Automations,
  ) {
    this.output = new JobOutput(gateway.store);
    this.records = new Records<Job>(gateway, {
      name: 'jobs',
      id: (job) => job.id,
      missing: ['JOB_NOT_FOUND', 'This job no longer exists.'],
      updated: (job) => ({ type: 'job.updated', job }),
      // A job removed while in flight is announced as cancelled, so that clients don't go on
      // showing it as running. One that had ended keeps its status.
      removed: (job) => ({ type: 'job.updated', job: isInFlight(job) ? { ...job, status: 'cancelled' } : job }),
    });
    this.records.belongTo(threads.records, (job) => job.origin_task_id);
    // The process is stopped before its output is deleted. Since `#stop` also takes the entry from
    // the map, the exit that follows doesn't call `end` for a record that is gone.
    this.records.onRemove((_, { id }) => {
      this.#stop(id);
      this.output.remove(id);
    });
  }

  start(userId: string, { device_id, command, ...job }: NewJob): Job {
    const started_at = this.gateway.clock.timestamp();
    if (job.automation_id) {
      this.automations.records.change(userId, job.automation_id, { running_job_handle: job.handle });
    }
    // The defaults come before `...job`, so that an `automation_id` in the request replaces the
    // null. The fields after it can't be overridden by the caller.
    return this.records.put(userId, {
      automation_id: null,
      timeout_seconds: null,
      ...job,
      id: this.gateway.newId(),
      status: 'running',
      inner: {
        tool_name: 'bash',
        tool_use_id: job.tool_use_id,
        args: { command },
        target: { type: 'single', device_id },
        result: null,
        is_error: false,
        result_metadata: null,
      },
      created_at: started_at,
      started_at,
      ended_at: null,
      output_record: null,
    });
  }

  /** Starts a job that ends with its process. `begin` starts the process, or returns one that is running already. */
  run(userId: string, newJob: NewJob, begin: (write: (output: string) => void) => Process): Job {
    const job = this.start(userId, newJob);
    const process = begin((output) => this.output.write(job.id, output));
    this.#processes.set(job.id, process);
    process.end
      .then(({ exit_code, output }) => {
        // The gateway or the job may have ended before the process.
        if (this.#processes.delete(job.id) && !this.gateway.closing.aborted) {
          this.end(userId, job.id, exit_code, output);
        }
      })
      .catch((error) => console.error(`The end of job ${job.id} could not be noted:`, error));
    return job;
  }

  /**
   * Ends the jobs of a device that has restarted. Their processes ended with the device, unless this gateway still
   * hears from them.
   */
  endLost(userId: string, deviceId: string) {
    for (const job of this.records.list(userId)) {
      const isLost = job.inner.target.device_id === deviceId && isInFlight(job) && !this.#processes.has(job.id);
      // Exit code 1 makes the job failed rather than cancelled, and the null output marks its
      // record as `best_effort`.
      if (isLost) this.end(userId, job.id, 1, null);
    }
  }

  /** Ends a job, unless it has ended before. Without an exit code, it was cancelled. */
  end(userId: string, id: string, exit_code: number | null, output?: CommandEnd['output']): Job {
    const job = this.records.get(userId, id);
    if (!isInFlight(job)) return job;
    // Comes before the size is read and the record changes, so that the exit caused by stopping
    // can't end the job a second time.
    this.#stop(id);
    const { clock } = this.gateway;
    const bytes = this.output.size(id);
    const output_truncated = this.output.isCapped(id);
    // Null and undefined differ here. Null means that the device couldn't report the output;
    // undefined, as when a client cancels, counts as complete. Reaching the limit outweighs both.
    const completeness = output_truncated ? 'best_effort_capped' : output === null ? 'best_effort' : 'complete';
    const duration_ms = clock.now() - Date.parse(job.started_at);
    const ended = this.records.change(userId, id, {
      status: exit_code === null ? 'cancelled' : exit_code === 0 ? 'completed' : 'failed',
      ended_at: clock.timestamp(),
      inner: {
        ...job.inner,
        is_error: Boolean(exit_code),
        result_metadata: exit_code === null ? null : { type: 'bash', exit_code, output_truncated, duration_ms },
      },
      output_record: {
        completeness,
        stdout_total_bytes: output?.stdout_total_bytes ?? bytes,
        stderr_total_bytes: output?.stderr_total_bytes ?? null,
        stdout_retained_bytes: bytes,
      },
    });
    // Must follow the change of the record. Followers wake up and check whether the job is in
    // flight; if it still were, they would wait again for news that may never come.
    this.output.end(id);
    this.triggers.endWatches(userId, job);
    this.#tellThread(userId, ended);
    return ended;
  }

  #stop(id: string) {
    const process = this.#processes.get(id);
    this.#processes.delete(id);
    process?.stop();
  }

  #tellThread(userId: string, { id, automation_id, origin_task_id, handle, status }: Job) {
    // `countRun` is told whether the run succeeded, and its answer decides whether the thread
    // hears of it. Jobs without an automation are always reported.
    if (automation_id && !this.automations.countRun(userId, automation_id, status === 'completed')) return;
    this.threads.deliver(userId, origin_task_id, {
      source: automation_id ? 'automation_outcome' : 'job_finished',
      text: `Job "${handle}" ${status}.`,
      trigger_id: automation_id ?? id,
    });
  }
}

export function serveJobs({ http }: Gateway, jobs: Jobs) {
  const { records, output } = jobs;

  http.on('GET /api/jobs?task_id&automation_id&status&limit', ({ query }, { userId }) => {
    const threadId = query.get('task_id');
    const automationId = query.get('automation_id');
    const statuses = query.getAll('status');
    const jobs = records
      .list(userId)
      .filter((job) => !threadId || job.origin_task_id === threadId)
      .filter((job) => !automationId || job.automation_id === automationId)
      .filter((job) => statuses.length === 0 || statuses.includes(job.status))
      .sort(latestFirst('created_at'));
    return { jobs: pageOf(jobs, query) };
  });

  http.on('GET /api/jobs/{id}', ({ params }, { userId }) => ({ job: records.get(userId, params.id) }));

  http.on('POST /api/jobs/{id}/cancel', ({ params }, { userId }) => ({ job: jobs.end(userId, params.id, null) }));

  http.on('GET /api/jobs/{id}/output?format&offset', ({ params: { id }, query, signal }, { userId }) => {
    // Called only for its check, so that an unknown job fails here and not after the reply has
    // begun.
    records.get(userId, id);
    const isOver = () => {
      const job = records.find(userId, id);
      // A job removed in the meantime counts as over; otherwise its followers would wait on.
      return !job || !isInFlight(job);
    };
    const frames = output.follow(id, numberFrom(query, 'offset', 0), isOver, signal);
    return query.get('format') === 'ndjson'
      ? new Reply(
          200,
          { 'content-type': 'application/x-ndjson' },
          mapEach(frames, (frame) => `${JSON.stringify(frame)}\n`),
        )
      : new Reply(
          200,
          { 'content-type': 'text/plain; charset=utf-8' },
          mapEach(frames, ({ text }) => text),
        );
  });
}

/**
 * Passes items on one by one as they arrive, so that the output of a running job reaches the
 * client live.
 */
async function* mapEach<Item, Result>(items: AsyncIterable<Item>, change: (item: Item) => Result) {
  for await (const item of items) yield change(item);
}
