/*
 * Lists the commands and subagents of a workspace, those that run above those that have ended, and
 * counts the running ones for the tab. Commands come from the store's jobs, subagents from threads
 * whose parent is a member of the workspace. The list itself needs just the numbers of subagents,
 * to choose what to show and to guard clicks; their cards are drawn by a section that gets the
 * members and finds its own. Which groups are unfolded is held by the caller.
 */
import { historyJobsForWorkspace, runningJobsForWorkspace } from '@vorn/client-core/automation/jobs-slice';
import { selectThreadRows } from '@vorn/client-core/threads/thread-selectors';
import { isThreadStatusActive } from '@vorn/gateway-api/thread';
import { type ReactNode, useCallback, useMemo } from 'react';
import { useMeantClicks } from '../../components/ui/clicks/use-meant-clicks';
import { AnimatedCollapse } from '../../components/ui/motion/animated-collapse';
import { useVornStore } from '../../store/session/session-scope';
import { useStableSelector } from '../../store/stable-selector';
import { GroupToggle } from '../rows/group-toggle';
import { JobRows } from '../rows/job-rows';
import { SubagentPanelSection } from '../rows/subagent-cards';
import { useIsWorkKnown } from '../use-workspace-work';
import { useChats } from './chats-list';
import { EmptySegment } from './empty-segment';
import type { ListScope } from './lists';

export type JobGroup = 'Running' | 'Completed';

/** The groups that are unfolded until the user folds them. */
export const GROUPS_OPEN_AT_FIRST: ReadonlySet<JobGroup> = new Set(['Running']);

/**
 * Leaves out what has ended, so the tab may show no number while the list still has a group of
 * completed work.
 */
export function useJobCount({ memberIds }: ListScope) {
  const jobs = useVornStore((state) => state.jobs);
  const running = useMemo(() => runningJobsForWorkspace(jobs, memberIds).length, [jobs, memberIds]);
  return running + useSubagentCounts(memberIds).active;
}

function useSubagentCounts(memberIds: ReadonlySet<string>) {
  const threads = useVornStore(selectThreadRows);
  // Whatever isn't active counts as finished, cancelled ones included, so `stopped` is a part of
  // `finished` and must not be added to it. Of five subagents with two active and one cancelled,
  // it returns 2 active, 1 stopped and 3 finished.
  return useMemo(() => {
    const subagents = threads.filter(({ parentThreadId }) => parentThreadId !== null && memberIds.has(parentThreadId));
    const active = subagents.filter(({ status }) => isThreadStatusActive(status)).length;
    const stopped = subagents.filter(({ status }) => status === 'cancelled').length;
    return { active, stopped, finished: subagents.length - active };
  }, [threads, memberIds]);
}

/** Lists commands and subagents: first those that run, then those that have ended. */
export function JobsList({ threadId, memberIds, ...groups }: ListScope) {
  const jobs = useVornStore((state) => state.jobs);
  const running = useMemo(() => runningJobsForWorkspace(jobs, memberIds), [jobs, memberIds]);
  const finished = useMemo(() => historyJobsForWorkspace(jobs, memberIds), [jobs, memberIds]);
  const subagents = useSubagentCounts(memberIds);
  const isKnown = useIsWorkKnown(threadId, 'jobs', 'subagents');
  // Shared by the running and the finished section, so that both name the parents of subagents in
  // the same way.
  const section = { threadId, memberIds, parentLabelFor: useParentLabel(threadId) };
  const hasFinished = finished.length + subagents.finished > 0;
  // What people have stopped counts as if it still ran: they know that the rest moves up, and may go on at once.
  const stopped = finished.filter(({ status }) => status === 'cancelled').length + subagents.stopped;
  // The sum stands for the layout of the rows. With three running, cancelling one gives 2 + 1 = 3,
  // as before; one that ends by itself gives 2, which tells the guard that rows have moved without
  // the user.
  const clicks = useMeantClicks(running.length + subagents.active + stopped, '[data-cancel]');
  if (running.length + subagents.active === 0 && !hasFinished) {
    return <EmptySegment label="Nothing running yet." isKnown={isKnown} />;
  }
  // Running subagents stand outside the group of running commands, so folding that group leaves
  // them visible.
  return (
    <div {...clicks} role="none" className="flex flex-col gap-1.5 px-2 py-1">
      <SubagentPanelSection {...section} variant="running" />
      {running.length > 0 && (
        <Group name="Running" {...groups}>
          <JobRows threadId={threadId} jobs={running} />
        </Group>
      )}
      {hasFinished && (
        <Group name="Completed" {...groups}>
          <SubagentPanelSection {...section} variant="finished" />
          <JobRows threadId={threadId} jobs={finished} />
        </Group>
      )}
    </div>
  );
}

interface GroupProps extends Pick<ListScope, 'openGroups' | 'onToggleGroup'> {
  name: JobGroup;
  children: ReactNode;
}

/**
 * The contents stay rendered inside the collapse when the group is folded, which lets the folding
 * be animated.
 */
function Group({ name, openGroups, onToggleGroup, children }: GroupProps) {
  const isOpen = openGroups.has(name);
  return (
    <div>
      <GroupToggle label={name} open={isOpen} onToggle={() => onToggleGroup(name)} />
      <AnimatedCollapse open={isOpen}>
        <div className="flex flex-col gap-1.5 pt-1.5">{children}</div>
      </AnimatedCollapse>
    </div>
  );
}

/** Returns what names the thread that started a subagent. It names none if there is only one chat. */
function useParentLabel(threadId: string) {
  // With a single chat, the map is empty and each lookup gives undefined, since the parent is
  // obvious then.
  const chats = useChats(threadId);
  const titlesOf = useStableSelector(
    (threads: typeof chats) =>
      new Map(threads.length > 1 ? threads.map(({ id, title }) => [id, title?.trim() || 'Untitled chat']) : []),
  );
  const titles = titlesOf(chats);
  // Stays the same function until the titles change, so that it can be passed down without causing
  // work.
  return useCallback((parentThreadId: string) => titles.get(parentThreadId), [titles]);
}
