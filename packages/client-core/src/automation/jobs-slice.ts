import { JOB_IN_FLIGHT_STATUSES, jobs, type VJob } from '@vorn/gateway-api/jobs';
import type { Slice, VornState } from '../store/vorn-state';
import { JobOutputStreams } from './job-output-streams';
import { createSeededRows } from './seeded-rows';

export interface JobsSlice {
  jobs: readonly VJob[];
  /** What each job wrote so far, by its id, for as long as somebody looks. */
  jobOutputs: ReadonlyMap<string, string>;
  upsertJob(job: VJob): void;
  fetchJobsForThread(threadId: string): Promise<void>;
  fetchJobsForThreads(threadIds: readonly string[]): Promise<void>;
  fetchJobsForAutomation(automationId: string): Promise<void>;
  cancelJob(jobId: string): Promise<void>;
  /** Whoever subscribes unsubscribes once; all who look at a job share one stream. */
  subscribeJobOutput(jobId: string): void;
  unsubscribeJobOutput(jobId: string): void;
  resetJobsRuntime(): void;
}

export const createJobsSlice: Slice<JobsSlice> = (context) => (set, get) => {
  const { ports, events } = context;
  const rows = createSeededRows<VJob>(context, get, { label: 'fetchJobs', onRows: (jobs) => set({ jobs }) });
  const outputs = new JobOutputStreams({
    stream: (jobId, options) => jobs.streamOutputFrames(ports.http, jobId, options),
    onText: (jobId, text) => set(({ jobOutputs }) => ({ jobOutputs: new Map(jobOutputs).set(jobId, text) })),
    onError: (_, error) => ports.onHttpError('subscribeJobOutput', error),
    onRelease(jobId) {
      const jobOutputs = new Map(get().jobOutputs);
      if (jobOutputs.delete(jobId)) set({ jobOutputs });
    },
  });

  return {
    jobs: [],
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

    subscribeJobOutput: (jobId) => outputs.subscribe(jobId),
    unsubscribeJobOutput: (jobId) => outputs.unsubscribe(jobId),

    resetJobsRuntime() {
      rows.reset();
      outputs.reset();
      set({ jobOutputs: new Map() });
    },
  };
};

export function selectJobById(jobId: string) {
  return ({ jobs }: VornState) => jobs.find(({ id }) => id === jobId);
}

const jobsByToolUseId = new WeakMap<readonly VJob[], ReadonlyMap<string | null, VJob>>();

/** Every tool row of a transcript asks, and at every change of the store: a list of jobs is gone through only once. */
export function selectJobForToolUseId(toolUseId: string) {
  return ({ jobs }: VornState) => {
    const byToolUseId = jobsByToolUseId.get(jobs) ?? new Map(jobs.toReversed().map((job) => [job.toolUseId, job]));
    jobsByToolUseId.set(jobs, byToolUseId);
    return byToolUseId.get(toolUseId);
  };
}

export function selectRunningJobCountForThread(threadId: string) {
  return ({ jobs }: VornState) =>
    jobs.filter((job) => job.originThreadId === threadId && isSidebarRenderable(job) && isInFlight(job)).length;
}

/** Those that the workspace's threads started; the latest start comes first. */
export function runningJobsForWorkspace(jobs: readonly VJob[], memberIds: ReadonlySet<string>) {
  return ofWorkspace(jobs, memberIds)
    .filter(isInFlight)
    .sort(latestFirst(({ startedAt, createdAt }) => startedAt ?? createdAt));
}

/** The latest end comes first. */
export function historyJobsForWorkspace(jobs: readonly VJob[], memberIds: ReadonlySet<string>) {
  return ofWorkspace(jobs, memberIds)
    .filter((job) => !isInFlight(job))
    .sort(latestFirst(({ endedAt, updatedAt }) => endedAt ?? updatedAt));
}

function ofWorkspace(jobs: readonly VJob[], memberIds: ReadonlySet<string>) {
  return jobs.filter((job) => job.originThreadId && memberIds.has(job.originThreadId) && isSidebarRenderable(job));
}

function latestFirst(timeOf: (job: VJob) => string) {
  return (a: VJob, b: VJob) => Number(timeOf(a) < timeOf(b)) - Number(timeOf(a) > timeOf(b));
}

function isInFlight({ status }: VJob) {
  return JOB_IN_FLIGHT_STATUSES.has(status);
}

/** The side panel lists commands alone. */
function isSidebarRenderable({ inner }: VJob) {
  return inner.toolName === 'bash';
}
