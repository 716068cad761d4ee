import { selectThreadUnread } from '@vorn/client-core/notifications/notifications-slice';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { isThreadNeedsAttention, isThreadStatusActive, type VThread } from '@vorn/gateway-api/thread';
import { useVornStore } from '../../store/session/session-scope';
import { Dot } from './dot';

type Size = 'default' | 'small';

/** What a thread's dot tells: whether it waits for the person, failed, runs, or has news. */
export function StatusDot({ threadId, size }: { threadId: string; size?: Size }) {
  const thread = useVornStore((state) => findThreadById(state, threadId));
  const isUnread = useVornStore((state) => selectThreadUnread(state, threadId));
  return <ThreadDot thread={thread} isUnread={isUnread} size={size} />;
}

interface ThreadDotProps {
  /** Without a thread the dot's room stays empty. */
  thread: Pick<VThread, 'status' | 'suspendedReason'> | null | undefined;
  isUnread: boolean;
  size?: Size;
}

export function ThreadDot({ thread, isUnread, size }: ThreadDotProps) {
  if (!thread) return <Dot size={size} />;
  const { status, suspendedReason } = thread;
  if (isThreadNeedsAttention(status, suspendedReason)) return <Dot size={size} pulse className="bg-accent" />;
  if (status === 'failed') return <Dot size={size} className={isUnread ? 'bg-error' : 'bg-error/40'} />;
  if (isThreadStatusActive(status)) return <Dot size={size} pulse className="bg-foreground/50" />;
  return <Dot size={size} className={isUnread ? 'bg-accent' : 'bg-foreground/15'} />;
}
