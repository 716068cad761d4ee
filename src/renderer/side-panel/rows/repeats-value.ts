import type { Recurrence } from '@vorn/gateway-api/triggers';
import cronstrue from 'cronstrue';
import { formatDuration } from '../../tools/durations';

/** As in "Every 1 hour, 30 minutes" and "At 06:00, only on Saturday (Europe/Oslo)". */
export function repeatsValue(recurrence: Recurrence): string {
  if (recurrence.kind === 'interval') return `Every ${formatDuration(recurrence.every_seconds)}`;
  const { expr, tz } = recurrence;
  const { timeZone, hour12 } = new Intl.DateTimeFormat(undefined, { hour: 'numeric' }).resolvedOptions();
  return cronWords(expr, !hour12) + (tz === timeZone ? '' : ` (${tz})`);
}

function cronWords(expr: string, use24HourTimeFormat: boolean) {
  try {
    return cronstrue.toString(expr, { use24HourTimeFormat });
  } catch {
    return expr; // which is all that can be told of it
  }
}
