import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { counted } from '@vorn/client-core/text/counted';

const UNITS = [
  ['day', 86_400_000],
  ['hour', 3_600_000],
  ['minute', 60_000],
] as const;

/** Returns a duration like "1 hour, 1 minute, 1.5 seconds". */
export function formatDuration(seconds: number): string {
  let rest = Math.round(seconds * 1000); // whole milliseconds: parts of a second divide without an error
  if (rest <= 0) return '0 seconds';
  const parts: string[] = [];
  for (const [unit, length] of UNITS) {
    parts.push(unlessNone(Math.floor(rest / length), unit));
    rest %= length;
  }
  parts.push(unlessNone(rest / 1000, 'second'));
  return parts.filter(Boolean).join(', ');
}

const unlessNone = (amount: number, unit: string) => (amount === 0 ? '' : counted(amount, unit));

/** Whole seconds that a finished call took; null while it runs. */
export function elapsedSeconds({
  dispatchedAt,
  completedAt,
}: Pick<ToolCallInfo, 'dispatchedAt' | 'completedAt'>): number | null {
  const milliseconds = Date.parse(completedAt ?? '') - Date.parse(dispatchedAt ?? '');
  // The two times can come from different clocks, so the difference can be negative.
  return Number.isNaN(milliseconds) ? null : Math.max(0, Math.round(milliseconds / 1000));
}
