/*
 * Draws a job as a card with its command, its state, the time it took and, if it targets a single
 * device, a glyph for that device. `JobRow` derives the wording and the icon from the job and
 * leaves opening and cancelling to its caller. `JobDevice` alone reads the store, to gather what
 * the provenance helper needs.
 */
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import type { VJob } from '@vorn/gateway-api/jobs';
import { CircleMinus, OctagonX, Terminal } from 'lucide-react';
import { Spinner } from '../../components/ui/controls/spinner';
import { shimmerClass } from '../../components/ui/motion/loading';
import { useVornStore } from '../../store/session/session-scope';
import { firstText } from '../../tools/first-text';
import { singleDeviceProvenance } from '../../tools/provenance/provenance';
import { ProvenanceGlyphs } from '../../tools/provenance/provenance-popover';
import { knownDevice } from '../../tools/tool-scope';
import { JobElapsed } from './job-elapsed';
import { WorkCard } from './work-card';

/** Returns the command that a job runs. */
export const jobLabel = ({ inner }: VJob) => firstText(inner.args.command) ?? '';

interface JobRowProps {
  job: VJob;
  /**
   * Set by the caller, not derived from `job.status`. It takes precedence: a running job shows the
   * spinner and "Running" whatever its outcome.
   */
  running?: boolean;
  onClick(): void;
  onCancel?(): void;
}

export function JobRow({ job, running = false, onClick, onCancel }: JobRowProps) {
  const { status, startedAt, endedAt } = job;
  // Other statuses give undefined, which a job that isn't running shows as "Completed". So
  // 'failed' reads "Failed after 42s", and a finished job without outcome "Completed in 42s".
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

/**
 * Without an outcome the glyph is the plain terminal.
 */
function JobGlyph({ outcome }: { outcome: 'failed' | 'cancelled' | undefined }) {
  const Icon = outcome ? { failed: OctagonX, cancelled: CircleMinus }[outcome] : Terminal;
  return <Icon size={14} />;
}

/** The device of a job, centred below the button that stops it. */
function JobDevice({ job, deviceId }: { job: VJob; deviceId: string }) {
  // Undefined if the store has no such device; the look-up then gets an empty device list.
  const device = useVornStore((state) => state.devices.find((one) => one.deviceId === deviceId));
  const models = useVornStore((state) => state.availableModels);
  const threadModelId = useVornStore(
    (state) => (job.originThreadId && findThreadById(state, job.originThreadId)?.modelId) || null,
  );
  // The call itself names no model, so the model of the thread that started the job is passed in
  // the look-up beside it.
  const call = { target: job.inner.target, modelId: null, dispatchedAt: job.startedAt };
  const lookup = { devices: device ? [knownDevice(device)] : [], models, threadModelId };
  return (
    <span className="text-dim relative z-1 ml-auto flex w-5 shrink-0 justify-center">
      <ProvenanceGlyphs single={singleDeviceProvenance(call, lookup)} />
    </span>
  );
}
