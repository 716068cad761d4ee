const inTwo = (count: number) => String(count).padStart(2, '0');

/** Formats whole seconds in two units at most, as in "42s", "3m 07s" and "2h 05m". */
export function formatSeconds(seconds: number): string {
  const minutes = Math.floor(seconds / 60);
  if (minutes === 0) return `${seconds}s`;
  if (minutes < 60) return `${minutes}m ${inTwo(seconds % 60)}s`;
  return `${Math.floor(minutes / 60)}h ${inTwo(minutes % 60)}m`;
}

/** Formats milliseconds in the same way, rounded to seconds. */
export const compactDuration = (ms: number) => formatSeconds(Math.max(0, Math.round(ms / 1000)));
