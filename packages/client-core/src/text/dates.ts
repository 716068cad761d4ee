const DAY_MS = 86_400_000;

/** A date without a time is midnight in UTC; a time without an offset is local. */
export function parseISO8601(text: string | null | undefined): Date | null {
  const date = new Date(text || Number.NaN);
  return Number.isNaN(date.getTime()) ? null : date;
}

/** Counts days by the user's calendar, not by 24 hours. */
export function calendarDaysBetween(earlier: Date, later: Date): number {
  // Days on which clocks change have 23 or 25 hours.
  return Math.round((startOfDay(later) - startOfDay(earlier)) / DAY_MS);
}

function startOfDay(date: Date) {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime();
}
