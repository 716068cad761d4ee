import type { UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { useJustChanged } from '../components/ui/motion/use-just-changed';
import { useVornStore } from '../store/session/session-scope';

interface ActivityStatusProps {
  threadId: string;
  state: UIThreadState;
  /** The id of what the agent waits for, while the user sees the conversation. */
  promptInView: string | undefined;
  /** The user writes below the prompt. */
  hasTextBelow: boolean;
}

/** Screen readers drop what they are told just before the focus moves, as it does when a prompt comes into view. */
const FOCUS_MOVES_MS = 500;

/** Tells screen readers what the agent does. */
export function ActivityStatus({ threadId, state, promptInView, hasTextBelow }: ActivityStatusProps) {
  const isFocusMoving = useJustChanged(promptInView, FOCUS_MOVES_MS) && promptInView !== undefined;
  const isLost = useVornStore((domain) => domain.threadFeedConnected.get(threadId) === false);
  return (
    <p role="status" aria-label="Activity" className="sr-only">
      {!isFocusMoving && describe(state, hasTextBelow)}
      {isLost && ', not connected'}
    </p>
  );
}

function describe(activity: UIThreadState, hasTextBelow: boolean): string {
  switch (activity.type) {
    case 'stopped':
      return activity.threadStatus === 'suspended' ? 'waiting' : activity.threadStatus;
    case 'awaiting_user_input':
      return hasTextBelow ? 'waiting for you, press Tab to answer' : 'waiting for you';
    case 'awaiting_person':
      return `waiting for ${activity.ask.addressee}`;
    case 'running_tool_calls':
      return 'using tools';
    case 'inferencing':
      return 'writing';
    case 'awaiting_api_response':
      return 'thinking';
  }
}
