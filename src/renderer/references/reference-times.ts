import { counted } from '@vorn/client-core/text/counted';
import { parseISO8601 } from '@vorn/client-core/text/dates';

type Unit = 'minute' | 'hour' | 'day' | 'week' | 'month' | 'year';

const SHORT_UNITS: Record<Unit, string> = { minute: 'm', hour: 'h', day: 'd', week: 'w', month: 'mo', year: 'y' };

/** Returns the age of a date in its largest whole unit; null for less than a minute. Months have 30 days, years 365. */
function largestUnit(date: Date): [count: number, unit: Unit] | null {
  const minutes = Math.floor((Date.now() - date.getTime()) / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return null;
  if (minutes < 60) return [minutes, 'minute'];
  if (hours < 24) return [hours, 'hour'];
  if (days < 7) return [days, 'day'];
  if (days < 35) return [Math.floor(days / 7), 'week'];
  if (days < 360) return [Math.floor(days / 30), 'month'];
  return [Math.max(1, Math.floor(days / 365)), 'year'];
}

/** Returns a text like "3 days ago"; an empty one for an invalid time. */
export function relativeAgo(iso: string | null | undefined): string {
  const date = parseISO8601(iso);
  if (!date) return '';
  const age = largestUnit(date);
  if (!age) return 'just now';
  const [count, unit] = age;
  return count === 1 && unit === 'day' ? 'yesterday' : `${counted(count, unit)} ago`;
}

/** Returns a text like "3d ago". */
export function relativeAgoShort(iso: string | null | undefined): string {
  const date = parseISO8601(iso);
  if (!date) return '';
  const [count, unit] = largestUnit(date) ?? [];
  return unit ? `${count}${SHORT_UNITS[unit]} ago` : 'just now';
}

/** Returns a date like "Mar 5", or "Mar 5, 2026". */
export function shortDate(date: Date, withYear = false): string {
  return date.toLocaleDateString('en-US', { month: 'short', day: 'numeric', year: withYear ? 'numeric' : undefined });
}

export function formatShortDate(iso: string | null | undefined): string {
  const date = parseISO8601(iso);
  return date ? shortDate(date) : '';
}
