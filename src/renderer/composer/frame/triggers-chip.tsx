import { upcomingAutomationsForThread } from '@vorn/client-core/automation/automations-slice';
import { upcomingTimersForThread } from '@vorn/client-core/automation/triggers-slice';
import { Calendar, CalendarCog, CalendarSync } from 'lucide-react';
import { formatTimeUntil, useTimeUntil } from '../../components/ui/time-until';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { ComposerChip } from './composer-chip';

const timeOf = (text: string | null | undefined) => (text ? Date.parse(text) : Number.POSITIVE_INFINITY);

/** Counts down to what wakes the thread next: a timer, or the run of an automation. */
export function TriggersChip({ threadId }: { threadId: string }) {
  const triggers = useVornStore((state) => state.triggers);
  const automations = useVornStore((state) => state.automations);
  const now = Date.now();
  const timers = upcomingTimersForThread(triggers, threadId, now);
  const runs = upcomingAutomationsForThread(automations, threadId, now);
  const runningCount = automations.filter((row) => row.threadId === threadId && row.runningJobHandle !== null).length;

  const [timer] = timers;
  const timerAt = timeOf(timer?.deadline);
  const runAt = timeOf(runs[0]?.nextRunAt);
  const soonest = Math.min(timerAt, runAt);
  const isScheduled = Number.isFinite(soonest);
  useTimeUntil(isScheduled ? soonest : null, now);
  const countdown = isScheduled ? formatTimeUntil(soonest, now) : null;

  const isRunNext = runAt <= timerAt; // also true if there is neither
  const total = timers.length + runs.length + runningCount;
  const next = countdown
    ? `next ${isRunNext ? 'automation runs' : 'timer goes off'} in ${countdown}`
    : 'automation running';
  return (
    <ComposerChip
      show={total > 0}
      icon={isRunNext ? CalendarCog : timer?.recurrence ? CalendarSync : Calendar}
      ariaLabel={`${total} scheduled; ${next} — open automations`}
      onClick={() => useStore.getState().openSidePanelAutomations(threadId)}
      contentKey={isScheduled ? String(soonest) : 'running'}
    >
      {countdown && (
        <span className="tabular-nums">
          {countdown}
          {total > 1 && (
            <span aria-hidden="true" className="text-faint pl-1.5">
              +{total - 1}
            </span>
          )}
        </span>
      )}
    </ComposerChip>
  );
}
