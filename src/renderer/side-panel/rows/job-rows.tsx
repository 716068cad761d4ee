import { JOB_IN_FLIGHT_STATUSES, type VJob } from '@vorn/gateway-api/jobs';
import { useCallback } from 'react';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { CardList } from './card-list';
import { JobRow, jobLabel } from './job-row';

interface JobRowsProps {
  /** The thread in whose side panel the jobs open. */
  threadId: string;
  jobs: readonly VJob[];
}

/** A list of jobs. Running ones can be stopped here. */
export function JobRows({ threadId, jobs }: JobRowsProps) {
  const draw = useCallback(
    (job: VJob) => {
      const isRunning = JOB_IN_FLIGHT_STATUSES.has(job.status);
      const open = () => useStore.getState().openSidePanelTab(threadId, { kind: 'job', jobId: job.id }, jobLabel(job));
      const cancel = () => void vornStore().getState().cancelJob(job.id);
      return (
        <JobRow key={job.id} job={job} running={isRunning} onClick={open} onCancel={isRunning ? cancel : undefined} />
      );
    },
    [threadId],
  );
  return <CardList items={jobs} nameOf={jobLabel} draw={draw} />;
}
