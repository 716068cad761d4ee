import { selectThreadUnread } from '@vorn/client-core/notifications/notifications-slice';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { useVornStore } from '../store/session/session-scope';
import { ThreadDot } from './ui/thread-dot';

/** The dot that shows the current state of a thread of this session. */
export function StatusDot({ threadId, size }: { threadId: string; size?: 'default' | 'small' }) {
  const thread = useVornStore((state) => findThreadById(state, threadId));
  const isUnread = useVornStore((state) => selectThreadUnread(state, threadId));
  return <ThreadDot thread={thread} isUnread={isUnread} size={size} />;
}
