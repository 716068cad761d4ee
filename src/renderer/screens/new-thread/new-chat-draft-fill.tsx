import { runningJobsForWorkspace } from '@vorn/client-core/automation/jobs-slice';
import { upcomingTimersForWorkspace } from '@vorn/client-core/automation/triggers-slice';
import { gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { counted } from '@vorn/client-core/text/counted';
import { selectWorkspaceMemberIds } from '@vorn/client-core/threads/thread-selectors';
import { Calendar, Terminal } from 'lucide-react';
import { TamselLogo } from '../../brands/tamsel-logo';
import { useTimeUntil } from '../../composer/frame/time-until';
import { useWorkspaceGitTargets } from '../../git/git-targets';
import { useGitChangesRefresh } from '../../git/use-git-changes-refresh';
import { useWorkspaceWork } from '../../side-panel/use-workspace-work';
import { useVornStore } from '../../store/session/session-scope';
import { CountPill } from './count-pill';
import { WorkdirPill } from './workdir-pill';

/** Fills the space above the composer with the workspace's folders, running jobs and timers. */
export function NewChatDraftFill({ workspaceId }: { workspaceId: string }) {
  const targets = useWorkspaceGitTargets(workspaceId);
  const hasMembers = useVornStore((state) => selectWorkspaceMemberIds(state, workspaceId).size > 0);
  useGitChangesRefresh(targets);
  useWorkspaceWork(workspaceId, hasMembers, ['jobs', 'timers']);
  return (
    <div className="scroll-mask-y scroll-mask-auto flex min-h-0 flex-1 flex-col overflow-y-auto px-2">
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
