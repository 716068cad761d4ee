import { parseISO8601 } from '@vorn/client-core/text/dates';
import { shortDate } from '../../references/reference-times';

/** Returns a count like "12.3K"; an empty text for no count. */
export function formatCount(count: number | undefined): string {
  if (count === undefined || count < 0) return '';
  if (count < 1000) return String(count);
  return count < 1_000_000 ? `${shorten(count / 1000)}K` : `${shorten(count / 1_000_000)}M`;
}

const shorten = (value: number) => (value < 100 ? value.toFixed(1).replace('.0', '') : String(Math.round(value)));

/** Returns a time like "5m", or the date after a week; an empty text for an invalid time. */
export function relativeTweetTime(iso: string | undefined, now = new Date()): string {
  const date = parseISO8601(iso);
  if (!date) return '';
  const seconds = Math.max(0, Math.floor((now.getTime() - date.getTime()) / 1000));
  if (seconds < 60) return `${seconds}s`;
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return `${minutes}m`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours}h`;
  const days = Math.floor(hours / 24);
  return days < 7 ? `${days}d` : shortDate(date, date.getFullYear() !== now.getFullYear());
}

/** Returns a time like "3:04 PM · Jan 5, 2024"; an empty text for an invalid time. */
export function absoluteTweetTime(iso: string | undefined): string {
  const date = parseISO8601(iso);
  if (!date) return '';
  return `${date.toLocaleTimeString('en-US', { hour: 'numeric', minute: '2-digit' })} · ${shortDate(date, true)}`;
}
