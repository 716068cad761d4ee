import { isThreadNeedsAttention, isThreadStatusActive, type VThread } from '@vorn/gateway-api/thread';
import { Dot } from './dot';

interface ThreadDotProps {
  /** Without a thread the dot's room stays empty. */
  thread: Pick<VThread, 'status' | 'suspendedReason'> | null | undefined;
  isUnread: boolean;
  size?: 'default' | 'small';
}

/** Tells whether a thread waits for the person, failed, runs, or has news. */
export function ThreadDot({ thread, isUnread, size }: ThreadDotProps) {
  if (!thread) return <Dot size={size} />;
  const { status, suspendedReason } = thread;
  if (isThreadNeedsAttention(status, suspendedReason)) return <Dot size={size} pulse className="bg-accent" />;
  if (status === 'failed') return <Dot size={size} className={isUnread ? 'bg-error' : 'bg-error/40'} />;
  if (isThreadStatusActive(status)) return <Dot size={size} pulse className="bg-foreground/50" />;
  return <Dot size={size} className={isUnread ? 'bg-accent' : 'bg-foreground/15'} />;
}
