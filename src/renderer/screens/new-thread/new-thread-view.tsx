import { runningJobsForWorkspace } from '@vorn/client-core/automation/jobs-slice';
import { upcomingTimersForWorkspace } from '@vorn/client-core/automation/triggers-slice';
import { type GitTarget, gitTargetKey, selectGitSummaryForTarget } from '@vorn/client-core/devices/git-slice';
import { counted } from '@vorn/client-core/text/counted';
import { selectWorkspaceMemberIds } from '@vorn/client-core/threads/thread-selectors';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { dirLabel } from '@vorn/gateway-api/paths';
import { deviceLabelFor } from '@vorn/toolbox-protocol/device-display';
import { Calendar, GitBranch, type LucideIcon, Terminal } from 'lucide-react';
import { TamselLogo } from '../../brands/tamsel-logo';
import { deviceIconFor } from '../../components/ui/device-circles/device-icons';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { useTimeUntil } from '../../components/ui/time-until';
import { Composer, NewThreadComposer } from '../../composer/composer';
import { useWorkspaceGitTargets } from '../../git/git-targets';
import { useGitChangesRefresh } from '../../git/use-git-changes-refresh';
import { useWorkspaceWork } from '../../side-panel/use-workspace-work';
import { useVornStore } from '../../store/session/session-scope';

interface NewThreadViewProps {
  tabId: string;
  /** The workspace that the thread will belong to. Without one, the thread begins a new workspace. */
  workspaceId?: string;
}

export const NewThreadView = ({ tabId, workspaceId }: NewThreadViewProps) =>
  workspaceId ? (
    <section className="absolute inset-0 flex flex-col">
      <NewChatDraftFill workspaceId={workspaceId} />
      <div className="max-w-conversation mx-auto flex min-h-0 w-[calc(100%-16px)] flex-col pb-1">
        <Composer variant="newThread" tabId={tabId} workspaceId={workspaceId} />
      </div>
    </section>
  ) : (
    <section className="absolute inset-0 flex flex-col items-center justify-center px-2">
      <TamselLogo size={48} className="mb-8 shrink-0" />
      <div className="flex min-h-0 w-full max-w-160 flex-col">
        <NewThreadComposer slot={makeComposerKey('newThread', tabId)} size="tall" animatePlaceholder />
      </div>
    </section>
  );

/** Fills the space above the composer with the workspace's folders, running jobs and timers. */
function NewChatDraftFill({ workspaceId }: { workspaceId: string }) {
  const targets = useWorkspaceGitTargets(workspaceId);
  const hasMembers = useVornStore((state) => selectWorkspaceMemberIds(state, workspaceId).size > 0);
  useGitChangesRefresh(targets);
  useWorkspaceWork(workspaceId, hasMembers, ['jobs', 'timers']);
  return (
    <div className="scroll-mask-y flex min-h-0 flex-1 flex-col overflow-y-auto px-2">
      <div className="my-auto flex shrink-0 flex-col items-center gap-5 py-5">
        <TamselLogo size={32} className="opacity-40" />
        <div className="flex max-w-110 flex-wrap justify-center gap-2">
          {targets.map((target) => (
            <WorkdirPill key={gitTargetKey(target)} target={target} />
          ))}
        </div>
        <WorkCounts workspaceId={workspaceId} />
      </div>
    </div>
  );
}

function WorkCounts({ workspaceId }: { workspaceId: string }) {
  const memberIds = useVornStore((state) => selectWorkspaceMemberIds(state, workspaceId));
  const jobs = useVornStore((state) => state.jobs);
  const triggers = useVornStore((state) => state.triggers);
  const now = Date.now();
  const jobCount = runningJobsForWorkspace(jobs, memberIds).length;
  const timers = upcomingTimersForWorkspace(triggers, memberIds, now);
  useTimeUntil(timers[0]?.deadline ? Date.parse(timers[0].deadline) : null, now);
  if (jobCount + timers.length === 0) return null;
  return (
    <div className="flex gap-2">
      {jobCount > 0 && <CountPill icon={Terminal} label={counted(jobCount, 'running job')} />}
      {timers.length > 0 && <CountPill icon={Calendar} label={counted(timers.length, 'timer')} />}
    </div>
  );
}

/** A folder of a device, with the branch and the changes of its repository. */
function WorkdirPill({ target }: { target: GitTarget }) {
  const device = useVornStore((state) => state.devices.find(({ deviceId }) => deviceId === target.deviceId));
  const summary = useVornStore((state) => selectGitSummaryForTarget(state, target));
  const Icon = deviceIconFor(device);
  return (
    <span className="border-line-faint text-small text-muted h-button flex max-w-full min-w-0 items-center gap-1.5 rounded-full border px-3">
      <Tooltip message={deviceLabelFor(device)}>
        <Icon size={12} className="text-dim" />
      </Tooltip>
      <span className="truncate">{dirLabel(target.workdir)}</span>
      {summary?.branch && (
        <>
          <GitBranch size={12} className="text-dim ml-1.5 shrink-0" />
          <span className="max-w-40 truncate">{summary.branch}</span>
        </>
      )}
      {summary && summary.count > 0 && (
        <span className="text-faint ml-1 shrink-0 tabular-nums">
          +{summary.additions} −{summary.deletions}
        </span>
      )}
    </span>
  );
}

const CountPill = ({ icon: Icon, label }: { icon: LucideIcon; label: string }) => (
  <span className="border-line-faint bg-surface-raised text-small text-faint h-pill flex items-center gap-1.5 rounded-full border px-2.5 tabular-nums">
    <Icon size={11} strokeWidth={2} />
    {label}
  </span>
);
