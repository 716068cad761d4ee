import { JOB_IN_FLIGHT_STATUSES, type JobOutputOptions, jobs, type VJob } from '@vorn/gateway-api/jobs';
import type { Slice, VornState } from '../store/vorn-store';
import { type FollowedOutput, JobOutputStreams, type OutputFollower } from './job-output-streams';
import { readInTurns } from './output-in-turns';
import { createSeededRows } from './seeded-rows';

export interface JobsSlice {
  jobs: readonly VJob[];
  /** The threads and automations whose jobs have been fetched, as `thread:ID` and `automation:ID`. */
  jobsSynced: ReadonlySet<string>;
  /** The output so far of each job that somebody looks at, by job id. */
  jobOutputs: ReadonlyMap<string, string>;
  upsertJob(job: VJob): void;
  fetchJobsForThread(threadId: string): Promise<void>;
  fetchJobsForThreads(threadIds: readonly string[]): Promise<void>;
  fetchJobsForAutomation(automationId: string): Promise<void>;
  cancelJob(jobId: string): Promise<void>;
  /** Needs one call of `unsubscribeJobOutput` for each call. All who look at a job share one stream. */
  subscribeJobOutput(jobId: string): void;
  unsubscribeJobOutput(jobId: string): void;
  /**
   * For a terminal, which must not draw all output again for each new piece: the follower gets what the job wrote so
   * far, and then each new piece. `jobOutputs` doesn't have this output.
   */
  followJobOutput(jobId: string, follower: OutputFollower): FollowedOutput;
  /** Call this after a new connection: streams from before it may have broken off. */
  resumeJobOutputs(): void;
  resetJobsRuntime(): void;
}

export const createJobsSlice: Slice<JobsSlice> = (context) => (set, get) => {
  const { ports, events, clock } = context;
  const rows = createSeededRows<VJob>(context, get, {
    label: 'fetchJobs',
    onRows: (jobs) => set({ jobs }),
    onSynced: (jobsSynced) => set({ jobsSynced }),
  });
  const stream = (jobId: string, options: JobOutputOptions) => jobs.streamOutputFrames(ports.http, jobId, options);
  const outputs = new JobOutputStreams({
    stream: ports.takeOutputPlace ? readInTurns(stream, ports.takeOutputPlace) : stream,
    onText: (jobId, text) => set(({ jobOutputs }) => ({ jobOutputs: new Map(jobOutputs).set(jobId, text) })),
    onError: (_, error) => ports.onHttpError('subscribeJobOutput', error),
    onRelease(jobId) {
      const jobOutputs = new Map(get().jobOutputs);
      if (jobOutputs.delete(jobId)) set({ jobOutputs });
    },
    clock,
  });

  return {
    jobs: [],
    jobsSynced: new Set(),
    jobOutputs: new Map(),
    upsertJob: rows.push,
    fetchJobsForThread: (threadId) => rows.seed(`thread:${threadId}`, () => jobs.list(ports.http, { threadId })),

    async fetchJobsForThreads(threadIds) {
      await Promise.all(threadIds.map(get().fetchJobsForThread));
    },

    fetchJobsForAutomation: (automationId) =>
      rows.seed(`automation:${automationId}`, () => jobs.list(ports.http, { automationId })),

    async cancelJob(jobId) {
      try {
        rows.push(await jobs.cancel(ports.http, jobId));
      } catch (error) {
        events.emit('opFailed', { op: 'cancelJob', message: 'Failed to cancel job', error });
      }
    },

    subscribeJobOutput: (jobId) => void outputs.subscribe(jobId),
    unsubscribeJobOutput: (jobId) => outputs.unsubscribe(jobId),
    followJobOutput: (jobId, follower) => outputs.follow(jobId, follower),
    resumeJobOutputs: () => outputs.resume(),

    resetJobsRuntime() {
      rows.reset();
      outputs.reset();
      set({ jobOutputs: new Map() });
    },
  };
};

export function selectJobById(jobId: string) {
  return answerPerList((jobs) => jobs.find(({ id }) => id === jobId));
}

export function selectJobForToolUseId(id: string) {
  return answerPerList((jobs) => jobs.find(({ toolUseId }) => toolUseId === id));
}

export function selectRunningJobCountForThread(threadId: string) {
  return answerPerList((jobs) => runningJobsForWorkspace(jobs, new Set([threadId])).length);
}

/** Remembers the answer until the jobs change: each tool row of a transcript asks at every change of the store. */
function answerPerList<Answer>(answer: (jobs: readonly VJob[]) => Answer) {
  let known: { jobs: readonly VJob[]; answer: Answer } | null = null;
  return ({ jobs }: VornState): Answer => {
    if (known?.jobs !== jobs) known = { jobs, answer: answer(jobs) };
    return known.answer;
  };
}

/** Returns the running jobs of the workspace's threads, the latest start first. */
export function runningJobsForWorkspace(jobs: readonly VJob[], memberIds: ReadonlySet<string>) {
  return ofWorkspace(jobs, memberIds).filter(isInFlight).sort(latestFirst(startOf));
}

/** Returns the known runs of the automation, the latest start first. */
export function runsForAutomation(jobs: readonly VJob[], automationId: string) {
  return jobs.filter((job) => job.automationId === automationId).sort(latestFirst(startOf));
}

/** Returns the ended jobs of the workspace's threads, the latest end first. */
export function historyJobsForWorkspace(jobs: readonly VJob[], memberIds: ReadonlySet<string>) {
  return ofWorkspace(jobs, memberIds)
    .filter((job) => !isInFlight(job))
    .sort(latestFirst(({ endedAt, updatedAt }) => endedAt ?? updatedAt));
}

function ofWorkspace(jobs: readonly VJob[], memberIds: ReadonlySet<string>) {
  return jobs.filter((job) => job.originThreadId && memberIds.has(job.originThreadId) && isSidebarRenderable(job));
}

const startOf = ({ startedAt, createdAt }: VJob) => startedAt ?? createdAt;

function latestFirst(timeOf: (job: VJob) => string) {
  return (a: VJob, b: VJob) => Number(timeOf(a) < timeOf(b)) - Number(timeOf(a) > timeOf(b));
}

function isInFlight({ status }: VJob) {
  return JOB_IN_FLIGHT_STATUSES.has(status);
}

/** Whether the side panel lists the job. It only lists commands. */
function isSidebarRenderable({ inner }: VJob) {
  return inner.toolName === 'bash';
}
