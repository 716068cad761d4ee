import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { useSecond } from '../../components/ui/use-second';

/** Returns how many of the `seconds` after the call was dispatched are left; null when that time is unknown. */
export function useSecondsLeft({ dispatchedAt }: ToolCallInfo, seconds: number | null): number | null {
  const end = seconds === null ? Number.NaN : Date.parse(dispatchedAt ?? '') + seconds * 1000;
  const now = useSecond(!Number.isNaN(end));
  return Number.isNaN(end) ? null : Math.max(0, Math.round((end - now) / 1000));
}

export const secondsIn = (value: unknown) => (typeof value === 'number' ? value : null);
