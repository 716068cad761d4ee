import type { VJob } from '@vorn/gateway-api/jobs';
import type { Slice } from '../store/vorn-state';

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

export const createJobsSlice: Slice<JobsSlice> = () => () => ({}) as JobsSlice;
