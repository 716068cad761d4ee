import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { MonoPill } from '../../components/ui/controls/mono-pill';
import { describe } from '../describe-tool';
import { elapsedSeconds, formatDuration } from '../durations';
import { minorToolIcon } from '../minor-tool-icons';
import { secondsIn, useSecondsLeft } from './countdown';
import { CallVerb, ToolLine } from './tool-line';

/** A pause of the agent, with the time that is left. */
export function SleepRow({ tc }: { tc: ToolCallInfo }) {
  const Icon = minorToolIcon(tc);
  const isRunning = isToolRunning(tc);
  const wanted = secondsIn(tc.args.duration_seconds);
  const left = useSecondsLeft(tc, isRunning ? wanted : null);
  return (
    <ToolLine icon={<Icon size={14} />}>
      <CallVerb tc={tc} category={describe(tc.name).category} />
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
