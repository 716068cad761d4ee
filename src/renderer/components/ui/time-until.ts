import { useEffect, useReducer } from 'react';
import { keepDate } from './revealed-text';

const HOUR_S = 3600;

const secondsUntil = (deadline: number, now: number) => Math.max(0, Math.ceil((deadline - now) / 1000));

/**
 * Returns the time now, in milliseconds, and renders the component again whenever the text of the countdown changes.
 */
export function useTimeUntil(deadline: number | null, now = Date.now()): number {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const seconds = deadline === null ? 0 : secondsUntil(deadline, now);
  // Up to an hour, the text counts seconds; above that, whole minutes.
  const nextSeconds = seconds > HOUR_S ? seconds - (seconds % 60) - 1 : seconds - 1;
  const changesAt = deadline === null || seconds === 0 ? null : deadline - nextSeconds * 1000;
  useEffect(() => {
    if (changesAt === null) return;
    const timer = setTimeout(redraw, changesAt - now + 1);
    return () => clearTimeout(timer);
  }, [changesAt, now]);
  return now;
}

/** Returns a text like "9:59", "1h 5m" or "2d 3h", and the date from a week on. */
export function formatTimeUntil(deadline: number, now: number): string {
  const seconds = secondsUntil(deadline, now);
  if (seconds < HOUR_S) return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
  const hours = Math.floor(seconds / HOUR_S);
  if (hours < 24) return inUnits([hours, 'h'], [Math.floor((seconds % HOUR_S) / 60), 'm']);
  const days = Math.floor(hours / 24);
  if (days < 7) return inUnits([days, 'd'], [hours % 24, 'h']);
  const date = new Date(deadline);
  const isThisYear = date.getFullYear() === new Date(now).getFullYear();
  const year = isThisYear ? undefined : 'numeric';
  return keepDate(date.toLocaleDateString(undefined, { month: 'short', day: 'numeric', year }));
}

function inUnits(...parts: [count: number, unit: string][]) {
  return parts.flatMap(([count, unit]) => (count > 0 ? `${count}${unit}` : [])).join(' ');
}
