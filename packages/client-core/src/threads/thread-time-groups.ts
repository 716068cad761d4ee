/*
 * Sorts threads into headed groups by the age of their last interaction, and gives single times a
 * short age. Both count days first; the short form turns to minutes and hours below one day.
 */
import type { VThread } from '@vorn/gateway-api/thread';
import { calendarDaysBetween, parseISO8601 } from '../text/dates';
import { sortByRecency } from './thread-selectors';

export interface ThreadTimeGroup {
  label: string;
  threads: VThread[];
}

/** Newest first, under headings that say how long ago the user last had to do with them. */
export function groupThreadsByTime(threads: readonly VThread[], now = new Date()): ThreadTimeGroup[] {
  // A map keeps the order of insertion, so sorted threads give sorted groups.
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
  // Includes times ahead of `now`.
  if (days <= 0) return 'Today';
  if (days === 1) return 'Yesterday';
  if (days < 7) return `${days} days ago`;
  if (days < 14) return 'Last week';
  // Starts at 14 days, so the number is at least 2: 20 days give `2 weeks ago`.
  return `${Math.floor(days / 7)} weeks ago`;
}

/** The age of a time in a few characters. */
export function relativeTimeShort(iso: string, now = new Date()): string {
  const time = parseISO8601(iso);
  if (!time) return '';
  const days = calendarDaysBetween(time, now);
  if (days >= 7) return `${Math.floor(days / 7)}w`;
  if (days >= 1) return `${days}d`;
  const seconds = (now.getTime() - time.getTime()) / 1000;
  // A time ahead of `now` gives negative seconds and ends here too. 90 seconds give `1m`, 7200
  // give `2h`.
  if (seconds < 60) return 'now';
  return seconds < 3600 ? `${Math.floor(seconds / 60)}m` : `${Math.floor(seconds / 3600)}h`;
}
