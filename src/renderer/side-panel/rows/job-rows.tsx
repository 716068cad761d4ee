/*
 * Draws a thread's jobs as a list of cards that open in its side panel. `JobRows` binds each job
 * to the stores: it decides whether the job is running, and from that whether its card can cancel
 * it. `CardList` then calls the `draw` function for the cards it needs, and `JobRow` turns a job
 * into icon, wording and times. `JobDevice` adds the device glyph for jobs with a single target.
 */
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { JOB_IN_FLIGHT_STATUSES, type VJob } from '@vorn/gateway-api/jobs';
import { CircleMinus, OctagonX, Terminal } from 'lucide-react';
import { useCallback } from 'react';
import { Spinner } from '../../components/ui/controls/spinner';
import { shimmerClass } from '../../components/ui/motion/loading';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { firstText } from '../../tools/first-text';
import { singleDeviceProvenance } from '../../tools/provenance/provenance';
import { ProvenanceGlyphs } from '../../tools/provenance/provenance-popover';
import { knownDevice } from '../../tools/tool-scope';
import { CardList } from './card-list';
import { JobElapsed } from './job-elapsed';
import { WorkCard } from './work-card';

interface JobRowsProps {
  /** The thread in whose side panel the jobs open. */
  threadId: string;
  /**
   * Newest first suits `CardList`, which counts its parts of 20 from the end. With 45 jobs the
   * first part holds 5; one more at the front makes it 6 and leaves the other two parts as they
   * were.
   */
  jobs: readonly VJob[];
}

/** A list of jobs. Running ones can be stopped here. */
export function JobRows({ threadId, jobs }: JobRowsProps) {
  // `CardList` compares `draw` by identity, so a function made anew at each render would make it
  // render all its parts again. Only another thread calls for a new one.
  const draw = useCallback(
    (job: VJob) => {
      const isRunning = JOB_IN_FLIGHT_STATUSES.has(job.status);
      // The store is read at the click, so the list does not subscribe to it. The command serves
      // as the tab's label.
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

/** Returns the command that a job runs. */
export const jobLabel = ({ inner }: VJob) => firstText(inner.args.command) ?? '';

interface JobRowProps {
  job: VJob;
  /**
   * Chooses between the running and the finished wording; `status` matters only for the latter and
   * for the outcome.
   */
  running?: boolean;
  onClick(): void;
  /**
   * Without it the card gets no cancel button, as for jobs that are no longer in flight.
   */
  onCancel?(): void;
}

export function JobRow({ job, running = false, onClick, onCancel }: JobRowProps) {
  const { status, startedAt, endedAt } = job;
  // Narrows the status to the two outcomes that have their own glyph and wording; with undefined,
  // a finished job reads "Completed".
  const outcome = status === 'failed' || status === 'cancelled' ? status : undefined;
  return (
    <WorkCard
      icon={running ? <Spinner size={12} tone="spinner" /> : <JobGlyph outcome={outcome} />}
      title={jobLabel(job)}
      isCommand
      outcome={outcome}
      cancel={onCancel && { label: 'Cancel job', onCancel }}
      onOpen={onClick}
    >
      {running ? (
        <span className={`truncate ${shimmerClass()}`}>
          {'Running · '}
          <JobElapsed startedAt={startedAt} endedAt={endedAt} />
        </span>
      ) : (
        <span className="truncate">
          {outcome ? { failed: 'Failed', cancelled: 'Stopped' }[outcome] : 'Completed'}
          {startedAt && endedAt && (
            <>
              {outcome ? ' after ' : ' in '}
              <JobElapsed startedAt={startedAt} endedAt={endedAt} />
            </>
          )}
        </span>
      )}
      {job.inner.target?.type === 'single' && <JobDevice job={job} deviceId={job.inner.target.device_id} />}
    </WorkCard>
  );
}

function JobGlyph({ outcome }: { outcome: 'failed' | 'cancelled' | undefined }) {
  // The inner table needs an entry for each outcome that `JobRow` can pass.
  const Icon = outcome ? { failed: OctagonX, cancelled: CircleMinus }[outcome] : Terminal;
  return <Icon size={14} />;
}

/** The device of a job, centred below the button that stops it. */
function JobDevice({ job, deviceId }: { job: VJob; deviceId: string }) {
  // A device that the store doesn't know gives undefined, and the look-up below then holds an
  // empty list.
  const device = useVornStore((state) => state.devices.find((one) => one.deviceId === deviceId));
  const models = useVornStore((state) => state.availableModels);
  const threadModelId = useVornStore(
    (state) => (job.originThreadId && findThreadById(state, job.originThreadId)?.modelId) || null,
  );
  // `modelId` is null as the job names no model here; the look-up carries the model of the job's
  // thread, or null if that can't be found.
  const call = { target: job.inner.target, modelId: null, dispatchedAt: job.startedAt };
  const lookup = { devices: device ? [knownDevice(device)] : [], models, threadModelId };
  return (
    <span className="text-dim relative z-1 ml-auto flex w-5 shrink-0 justify-center">
      <ProvenanceGlyphs single={singleDeviceProvenance(call, lookup)} />
    </span>
  );
}
