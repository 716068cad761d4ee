import { runsForAutomation } from '@vorn/client-core/automation/jobs-slice';
import type { VAutomation } from '@vorn/gateway-api/automations';
import type { VDevice } from '@vorn/gateway-api/devices';
import type { VJob } from '@vorn/gateway-api/jobs';
import { deviceTitle } from '@vorn/toolbox-protocol/device-display';
import { CalendarCog, Server } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { deviceIconFor } from '../../components/ui/device-circles/device-icons';
import { LongText } from '../../components/ui/long-text';
import { AnimatedCollapse } from '../../components/ui/motion/animated-collapse';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { useToday } from '../../components/ui/use-today';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { GroupToggle } from '../rows/group-toggle';
import { JobRows, jobLabel } from '../rows/job-rows';
import { useIsWorkKnown } from '../use-workspace-work';
import { Ended } from './ended';
import { MetaRow } from './meta-row';
import { RunChip } from './run-chip';
import { fullDateTime, RUNS_NOW, runsValue } from './schedule-words';
import { useRepeats } from './use-repeats';
import { WorkHead } from './work-head';

interface AutomationTabViewProps {
  threadId: string;
  automationId: string;
}

export function AutomationTabView({ threadId, automationId }: AutomationTabViewProps) {
  const automation = useVornStore(({ automations }) => automations.find(({ id }) => id === automationId));
  const isKnown = useIsWorkKnown(threadId, 'automations');
  const device = useVornStore(({ devices }) => devices.find(({ slug }) => slug === automation?.device));
  const runs = useRuns(automationId);
  useToday();
  if (automation) return <LiveAutomation {...{ threadId, automation, runs, device }} />;
  if (!isKnown) return <LoadingBlank />;
  return (
    <Ended icon={CalendarCog} title="This automation is no longer running">
      The series was stopped, so its record is gone.
    </Ended>
  );
}

interface LiveAutomationProps {
  /** The thread in whose side panel runs open. */
  threadId: string;
  automation: VAutomation;
  /** The runs that are known, the latest first. */
  runs: readonly VJob[];
  /** Undefined until the device is known. */
  device: VDevice | undefined;
}

export function LiveAutomation({ threadId, automation, runs, device }: LiveAutomationProps) {
  const { id, recurrence, runningJobHandle, lastRunAt, nextRunAt, note } = automation;
  const isRunning = runningJobHandle !== null;
  const run = runs.find(({ handle }) => handle === runningJobHandle) ?? null;
  const repeats = useRepeats(recurrence);
  const [areRunsOpen, setAreRunsOpen] = useState(false);
  const openRun = (job: VJob) =>
    useStore.getState().openSidePanelTab(threadId, { kind: 'job', jobId: job.id }, jobLabel(job));
  return (
    <>
      <WorkHead
        icon={CalendarCog}
        title={automation.title}
        cancel={{ label: 'Stop automation', onCancel: () => void vornStore().getState().cancelAutomation(id) }}
      />
      {repeats !== undefined && (
        <div className="min-h-0 flex-1 overflow-y-auto px-2 py-3">
          <dl className="flex flex-col gap-2 px-1">
            {lastRunAt && <MetaRow label="Last run" value={fullDateTime(lastRunAt)} />}
            {isRunning
              ? recurrence && <MetaRow label="Next run" value={RUNS_NOW} />
              : nextRunAt && <MetaRow label="Next run" value={fullDateTime(nextRunAt)} />}
            {repeats && <MetaRow label="Repeats" value={repeats} />}
            {runs.length === 0 && automation.runsTotal > 0 && <MetaRow label="Runs" value={runsValue(automation)} />}
            <MetaRow
              label="Wakes agent"
              value={automation.wakeOnExit === 'always' ? 'After every run' : 'On nonzero exit or failed run'}
            />
            {note && <MetaRow label="Note" value={<LongText text={note} />} />}
          </dl>
          <div className="py-3">
            <RunChip
              command={automation.command}
              running={isRunning}
              runningJob={run}
              onOpenRun={run && (() => openRun(run))}
              deviceName={device ? deviceTitle(device) : automation.device}
              DeviceIcon={device ? deviceIconFor(device) : Server}
            />
          </div>
          {runs.length > 0 && (
            <>
              <GroupToggle
                label={runsValue(automation)}
                open={areRunsOpen}
                onToggle={() => setAreRunsOpen(!areRunsOpen)}
              />
              <AnimatedCollapse open={areRunsOpen}>
                <JobRows threadId={threadId} jobs={runs} />
              </AnimatedCollapse>
            </>
          )}
        </div>
      )}
    </>
  );
}

function useRuns(automationId: string): readonly VJob[] {
  const pushEpoch = useVornStore((state) => state.pushEpoch);
  // biome-ignore lint/correctness/useExhaustiveDependencies: pushes may have been missed before a new connection
  useEffect(() => void vornStore().getState().fetchJobsForAutomation(automationId), [automationId, pushEpoch]);
  const jobs = useVornStore((state) => state.jobs);
  return useMemo(() => runsForAutomation(jobs, automationId), [jobs, automationId]);
}
