import cronstrue from 'cronstrue';

/** Returns a cron expression in words, as in "At 06:00, only on Saturday". */
export function cronWords(expr: string): string {
  const { hour12 } = new Intl.DateTimeFormat(undefined, { hour: 'numeric' }).resolvedOptions();
  try {
    return cronstrue.toString(expr, { use24HourTimeFormat: !hour12 });
  } catch {
    return expr; // shows an expression that can't be read as it is
  }
}
