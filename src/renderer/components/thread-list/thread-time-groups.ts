import { calendarDaysBetween, parseISO8601 } from '@vorn/client-core/text/dates';
import { sortByRecency } from '@vorn/client-core/threads/thread-selectors';
import type { VThread } from '@vorn/gateway-api/thread';

export interface ThreadTimeGroup {
  label: string;
  threads: readonly VThread[];
}

/** Groups threads by how long ago the user last had to do with them. The newest come first. */
export function groupThreadsByTime(threads: readonly VThread[], now = new Date()): ThreadTimeGroup[] {
  const groups = new Map<string, VThread[]>();
  for (const thread of sortByRecency(threads)) {
    const touched = parseISO8601(thread.lastInteractionAt);
    if (!touched) continue;
    const label = labelFor(calendarDaysBetween(touched, now));
    const group = groups.get(label);
    if (group) group.push(thread);
    else groups.set(label, [thread]);
  }
  return Array.from(groups, ([label, members]) => ({ label, threads: members }));
}

function labelFor(days: number) {
  if (days <= 0) return 'Today';
  if (days === 1) return 'Yesterday';
  if (days < 7) return `${days} days ago`;
  if (days < 14) return 'Last week';
  return `${Math.floor(days / 7)} weeks ago`;
}
