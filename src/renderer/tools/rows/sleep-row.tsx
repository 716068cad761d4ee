import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/transcript/tool-calls';
import { Moon } from 'lucide-react';
import { MonoPill } from '../../components/ui/controls/mono-pill';
import { elapsedSeconds, formatDuration } from '../durations';
import { secondsIn, useSecondsLeft } from './countdown';
import { ToolLine, Verb } from './tool-line';

/** Counts down until the agent wakes. */
export function SleepRow({ tc }: { tc: ToolCallInfo }) {
  const isRunning = isToolRunning(tc);
  const wanted = secondsIn(tc.args.duration_seconds);
  const left = useSecondsLeft(tc, isRunning ? wanted : null);
  return (
    <ToolLine icon={<Moon size={14} />}>
      <Verb isRunning={isRunning}>{isRunning ? 'Sleeping' : 'Slept'}</Verb>
      <Detail text={isRunning ? pending(wanted, left) : lasted(elapsedSeconds(tc) ?? wanted)} />
    </ToolLine>
  );
}

function pending(wanted: number | null, left: number | null) {
  if (left !== null) return left > 0 ? formatDuration(left) : null;
  return wanted === null ? null : `for ${formatDuration(wanted)}`;
}

const lasted = (seconds: number | null) => (seconds === null ? null : formatDuration(seconds));

const Detail = ({ text }: { text: string | null }) => text && <MonoPill className="tabular-nums">{text}</MonoPill>;
