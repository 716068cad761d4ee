/*
 * Lists what is scheduled for the members of a workspace, automations before timers, with actions
 * to open or cancel each row. One hook derives both lists from the store, and the count and the
 * list share it, so they agree. Most of the list's state serves its click guard: it has to tell
 * rows that move because of the user's own cancelling from rows that move for other reasons.
 */
import { automationsForWorkspace } from '@vorn/client-core/automation/automations-slice';
import { upcomingTimersForWorkspace } from '@vorn/client-core/automation/triggers-slice';
import { useMemo, useState } from 'react';
import { useMeantClicks } from '../../components/ui/clicks/use-meant-clicks';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import type { SidePanelContent } from '../../store/side-panel/side-panel-content';
import { AutomationRow } from '../schedules/automation-row';
import { deadlineLabel } from '../schedules/schedule-words';
import { TimerRow } from '../schedules/timer-row';
import { useIsWorkKnown } from '../use-workspace-work';
import { EmptySegment } from './empty-segment';
import type { ListScope } from './lists';

/**
 * As the current time, this includes timers that are due: they stay until the gateway says that they went off.
 * Repeating timers would otherwise come and go.
 */
const ALL_ARMED = 0;

/**
 * The memos keep the derived arrays until the store's records or the set of members change. A
 * caller that passes a new set on each render would defeat them.
 */
function useScheduled(memberIds: ReadonlySet<string>) {
  const automations = useVornStore((state) => state.automations);
  const triggers = useVornStore((state) => state.triggers);
  return {
    automations: useMemo(() => automationsForWorkspace(automations, memberIds), [automations, memberIds]),
    timers: useMemo(() => upcomingTimersForWorkspace(triggers, memberIds, ALL_ARMED), [triggers, memberIds]),
  };
}

export function useAutomationCount({ memberIds }: ListScope) {
  const { automations, timers } = useScheduled(memberIds);
  return automations.length + timers.length;
}

/** Lists the timers and automations that will wake the agent. */
export function AutomationsList({ threadId, memberIds }: ListScope) {
  const { automations, timers } = useScheduled(memberIds);
  const isKnown = useIsWorkKnown(threadId, 'automations', 'timers');
  // In the order of the rows on screen, since the click guard is about what lies under the
  // pointer.
  const ids = [...automations, ...timers].map(({ id }) => id);
  const [order, setOrder] = useState(ids);
  /** What people stop here doesn't change the order: they know that the rest moves up, and may go on. */
  const [stoppedIds, setStoppedIds] = useState<readonly string[]>([]);
  // Joins to a string because `ids` is a new array on each render and wouldn't equal the last one.
  // With a, b and c listed, cancelling b leaves "a,c" on both sides, so `order` stays as it was.
  // If d then arrives, "a,c,d" differs from "a,c" and the order is replaced.
  const othersOf = (ids: readonly string[]) => ids.filter((id) => !stoppedIds.includes(id)).join();
  // Sets state while rendering, which React answers with another render at once. It ends there,
  // because `order` then equals `ids`.
  if (othersOf(ids) !== othersOf(order)) setOrder(ids);
  const clicks = useMeantClicks(order, '[data-cancel]');
  // The id has to be noted before the request starts: when the row goes away, the comparison above
  // must already leave it out.
  const stop = (id: string, end: (id: string) => Promise<void>) => () => {
    setStoppedIds([...stoppedIds, id]);
    void end(id);
  };
  const open = (content: SidePanelContent, label: string) => () =>
    void useStore.getState().openSidePanelTab(threadId, content, label);
  if (automations.length + timers.length === 0) {
    return <EmptySegment label="Nothing scheduled yet." isKnown={isKnown} />;
  }
  return (
    <div {...clicks} role="none" className="flex flex-col gap-1.5 px-2 py-1">
      {automations.map((automation) => (
        <AutomationRow
          key={automation.id}
          automation={automation}
          onOpen={open({ kind: 'automation', automationId: automation.id }, automation.title)}
          onCancel={stop(automation.id, vornStore().getState().cancelAutomation)}
        />
      ))}
      {timers.map((trigger) => (
        <TimerRow
          key={trigger.id}
          trigger={trigger}
          onOpen={open(
            { kind: 'timer', triggerId: trigger.id },
            trigger.title?.trim() || deadlineLabel(trigger.deadline) || 'Timer',
          )}
          onCancel={stop(trigger.id, vornStore().getState().cancelTrigger)}
        />
      ))}
    </div>
  );
}
