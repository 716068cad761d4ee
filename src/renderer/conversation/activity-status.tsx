import type { UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { useVornStore } from '../store/session/session-scope';

interface ActivityStatusProps {
  threadId: string;
  state: UIThreadState;
  /** The user writes on although the agent waits for them. */
  isUnseen: boolean;
}

/** Tells screen readers what the agent does. */
export function ActivityStatus({ threadId, state, isUnseen }: ActivityStatusProps) {
  const isLost = useVornStore((domain) => domain.threadFeedConnected.get(threadId) === false);
  return (
    <p role="status" aria-label="Activity" className="sr-only">
      {describe(state)}
      {isUnseen && state.type === 'awaiting_user_input' && ', press Tab to answer'}
      {isLost && ', not connected'}
    </p>
  );
}

function describe(activity: UIThreadState): string {
  switch (activity.type) {
    case 'stopped':
      return activity.threadStatus === 'suspended' ? 'waiting' : activity.threadStatus;
    case 'awaiting_user_input':
      return 'waiting for you';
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
