import cronstrue from 'cronstrue';

/** As in "At 06:00, only on Saturday". */
export function cronWords(expr: string): string {
  const { hour12 } = new Intl.DateTimeFormat(undefined, { hour: 'numeric' }).resolvedOptions();
  try {
    return cronstrue.toString(expr, { use24HourTimeFormat: !hour12 });
  } catch {
    return expr; // which is all that can be told of it
  }
}
