import { useNearViewport } from '../../components/ui/near-viewport';
import { useSecond } from '../../components/ui/use-second';
import { formatSeconds } from './compact-duration';

interface JobElapsedProps {
  startedAt: string | null;
  endedAt: string | null;
}

/** Shows how long a job took or has been running. The time is updated only while it is near the view. */
export function JobElapsed({ startedAt, endedAt }: JobElapsedProps) {
  const [ref, isNear] = useNearViewport();
  const isTicking = isNear && startedAt !== null && endedAt === null;
  const now = useSecond(isTicking);
  const ms = (endedAt === null ? now : Date.parse(endedAt)) - Date.parse(startedAt ?? '');
  return (
    <span ref={ref} className="tabular-nums">
      {ms >= 0 && formatSeconds(Math.floor(ms / 1000))}
    </span>
  );
}
