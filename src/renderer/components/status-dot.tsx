import { selectThreadUnread } from '@vorn/client-core/notifications/notifications-slice';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { isThreadNeedsAttention, isThreadStatusActive, type VThread } from '@vorn/gateway-api/thread';
import { useVornStore } from '../store/session/session-scope';
import { Dot } from './ui/dot';

type ThreadState = Pick<VThread, 'status' | 'suspendedReason'>;

interface ThreadDotProps {
  /** Without a thread, the dot's space stays empty. */
  thread: ThreadState | null | undefined;
  isUnread: boolean;
  size?: 'default' | 'small';
}

/** A dot that shows whether a thread waits for the user, has failed, is running, or has news. */
export function ThreadDot({ thread, isUnread, size }: ThreadDotProps) {
  return <Dot size={size} {...(thread && lookOf(thread, isUnread))} />;
}

/** The dot that shows the current state of a thread of this session. */
export function StatusDot({ threadId, size }: { threadId: string; size?: 'default' | 'small' }) {
  const thread = useVornStore((state) => findThreadById(state, threadId));
  const isUnread = useVornStore((state) => selectThreadUnread(state, threadId));
  return <ThreadDot thread={thread} isUnread={isUnread} size={size} />;
}

/** Returns in words what the dot shows, for people who don't see it. */
export const threadStateText = (thread: ThreadState, isUnread: boolean) => lookOf(thread, isUnread).text;

function lookOf({ status, suspendedReason }: ThreadState, isUnread: boolean) {
  if (isThreadNeedsAttention(status, suspendedReason)) {
    return { text: 'Waits for you', className: 'bg-accent', pulse: true };
  }
  if (status === 'failed') return { text: 'Failed', className: isUnread ? 'bg-error' : 'bg-error/40' };
  if (isThreadStatusActive(status)) return { text: 'Running', className: 'bg-foreground/50', pulse: true };
  return isUnread ? { text: 'Unread', className: 'bg-accent' } : { className: 'bg-foreground/15' };
}
