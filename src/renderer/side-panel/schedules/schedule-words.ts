import { counted } from '@vorn/client-core/text/counted';
import { calendarDaysBetween, parseISO8601 } from '@vorn/client-core/text/dates';
import type { VAutomation } from '@vorn/gateway-api/automations';
import type { Recurrence } from '@vorn/gateway-api/triggers';
import { keepDate } from '../../components/ui/revealed-text';
import { formatDuration } from '../../tools/durations';

const TIME = { hour: 'numeric', minute: '2-digit' } as const;
const DAY = { month: 'short', day: 'numeric' } as const;

/** Returns when something is due, in few words: "Tomorrow 04:00", "Sat 06:00", "Jun 3, 06:00", "Jan 2, 2027". */
export function deadlineLabel(iso: string | null, now = new Date()): string {
  const due = parseISO8601(iso);
  if (!due) return '';
  const days = calendarDaysBetween(now, due);
  if (days >= 7) {
    const isThisYear = due.getFullYear() === now.getFullYear();
    return due.toLocaleString(undefined, isThisYear ? { ...DAY, ...TIME } : { ...DAY, year: 'numeric' });
  }
  const time = due.toLocaleTimeString(undefined, TIME);
  if (days <= 0) return `Today ${time}`;
  return `${days === 1 ? 'Tomorrow' : due.toLocaleDateString(undefined, { weekday: 'short' })} ${time}`;
}

/** Stands for the time of an automation's next run while a run is under way. */
export const RUNS_NOW = 'Now';

/** Returns a date and time with seconds. */
export const fullDateTime = (iso: string | null) =>
  keepDate(parseISO8601(iso)?.toLocaleString(undefined, { year: 'numeric', ...DAY, ...TIME, second: '2-digit' }) ?? '');

/**
 * Returns how often something repeats, as in "Every 1 hour, 30 minutes". Undefined for a cron expression as long as
 * `cronWords` isn't loaded.
 */
export function repeatsValue(recurrence: Recurrence, cronWords?: (expr: string) => string): string | undefined {
  if (recurrence.kind === 'interval') return `Every ${formatDuration(recurrence.every_seconds)}`;
  const { expr, tz } = recurrence;
  const isOurs = tz === Intl.DateTimeFormat().resolvedOptions().timeZone;
  return cronWords && cronWords(expr) + (isOurs ? '' : ` (${tz})`);
}

export function runsValue({ runsTotal, consecutiveFailures }: VAutomation): string {
  const runs = counted(runsTotal, 'run');
  if (consecutiveFailures === 0) return runs;
  return `${runs} · last ${consecutiveFailures === 1 ? '' : `${consecutiveFailures} `}failed to run`;
}
