import { calendarDaysBetween, parseISO8601 } from '@vorn/client-core/text/dates';

/** How long ago a time was, in its largest whole unit; months have 30 days. */
export function formatAgo(date: Date | number | string): string {
  const minutes = Math.floor((Date.now() - new Date(date).getTime()) / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  const months = Math.floor(days / 30);
  if (minutes < 1) return 'just now';
  if (hours < 1) return `${minutes}m ago`;
  if (days < 1) return `${hours}h ago`;
  if (months < 1) return `${days}d ago`;
  return months < 12 ? `${months}mo ago` : `${Math.floor(months / 12)}y ago`;
}

/** When a thread or project was last active, from its update time. */
export const formatActiveAgo = (updatedAt: string) => `Active ${formatAgo(updatedAt)}`;

/** The age of a time in a few characters. */
export function relativeTimeShort(iso: string, now = new Date()): string {
  const time = parseISO8601(iso);
  if (!time) return '';
  const days = calendarDaysBetween(time, now);
  if (days >= 7) return `${Math.floor(days / 7)}w`;
  if (days >= 1) return `${days}d`;
  const seconds = (now.getTime() - time.getTime()) / 1000;
  if (seconds < 60) return 'now';
  return seconds < 3600 ? `${Math.floor(seconds / 60)}m` : `${Math.floor(seconds / 3600)}h`;
}
