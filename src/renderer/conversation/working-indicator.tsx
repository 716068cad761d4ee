import { isUIThreadStateCancellable, type UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { paceForTokenRate } from '../components/ui/motion/comet';
import { LissajousSpinner } from './lissajous-spinner';
import { useSmoothedTokens } from './streaming/use-smoothed-tokens';

interface WorkingIndicatorProps {
  state: UIThreadState;
  /** Whether the user sees it. Else the count of tokens stands still. */
  isInView: boolean;
}

/** Stands below the last row while the agent is busy. */
export function WorkingIndicator({ state, isInView }: WorkingIndicatorProps) {
  const { count, getRate } = useSmoothedTokens(isInView && state.type === 'inferencing' ? state.tokens : 0);
  if (!isUIThreadStateCancellable(state)) return null;
  const isWorking = state.type === 'running_tool_calls';
  return (
    <p className="text-normal text-dim flex items-center gap-2 pt-2 tabular-nums">
      <LissajousSpinner
        mode={isWorking ? 'working' : state.type === 'inferencing' ? 'thinking' : 'waiting'}
        getPace={() => paceForTokenRate(getRate())}
      />
      {isWorking ? 'Working...' : 'Thinking...'}
      {count > 0 && ` · ${count.toLocaleString()} tokens`}
    </p>
  );
}
