import { calendarDaysBetween } from '@vorn/client-core/text/dates';

// These functions write times as Slack does, in the machine's zone. For an invalid time, they return an empty text.

const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
const MONTHS = [
  ...['January', 'February', 'March', 'April', 'May', 'June', 'July'],
  ...['August', 'September', 'October', 'November', 'December'],
];

/** Reads one of Slack's times: seconds with a fraction, which keeps messages of the same second apart. */
function dateFromTs(ts: string): Date | null {
  const date = new Date(Number.parseFloat(ts) * 1000);
  return Number.isNaN(date.getTime()) ? null : date;
}

function ordinal(day: number): string {
  const isTeen = day > 10 && day < 14;
  return `${day}${(!isTeen && ['', 'st', 'nd', 'rd'][day % 10]) || 'th'}`;
}

/** Returns "Today" or "Yesterday"; null for every other day. */
function recentDay(date: Date, now: Date): string | null {
  const days = calendarDaysBetween(date, now);
  if (days === 0) return 'Today';
  return days === 1 ? 'Yesterday' : null;
}

const clock = (date: Date) => date.toTimeString().slice(0, 5);

/** Returns a time like "09:05". */
export function slackMessageTime(ts: string): string {
  const date = dateFromTs(ts);
  return date ? clock(date) : '';
}

/** Returns "Today", "Yesterday", or a day like "Monday, March 3rd". */
export function slackDayLabel(ts: string, now = new Date()): string {
  const date = dateFromTs(ts);
  if (!date) return '';
  const day = `${MONTHS[date.getMonth()]} ${ordinal(date.getDate())}`;
  return recentDay(date, now) ?? `${WEEKDAYS[date.getDay()]}, ${day}`;
}

/** Returns a time like "Today at 14:05" or "Dec 24th, 2023 at 09:30". */
export function slackSearchTime(ts: string, now = new Date()): string {
  const date = dateFromTs(ts);
  if (!date) return '';
  const month = MONTHS[date.getMonth()]?.slice(0, 3);
  const year = date.getFullYear() === now.getFullYear() ? '' : `, ${date.getFullYear()}`;
  const day = recentDay(date, now) ?? `${month} ${ordinal(date.getDate())}${year}`;
  return `${day} at ${clock(date)}`;
}

/** Returns the present time in a zone like "Europe/Oslo", as "3:07 PM"; null for a zone that doesn't exist. */
export function localTimeIn(timezone: string | null): string | null {
  if (timezone === null) return null;
  try {
    const time = new Date().toLocaleTimeString('en-US', {
      timeZone: timezone,
      hour: 'numeric',
      minute: '2-digit',
      hour12: true,
    });
    return time.replace(/\s/g, ' '); // some versions put a narrow space before AM and PM
  } catch {
    return null;
  }
}
