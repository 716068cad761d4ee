import { isThreadNeedsAttention, type SuspendedReason, type ThreadStatus } from '@vorn/gateway-api/thread';

/** Each thread has one notice: a new one replaces it, and reading the thread removes it. */
export function finishedThreadToastId(threadId: string) {
  return `taskFinished:${threadId}`;
}

/** Null when the user need not know. */
export function finishedThreadToastTitle(status: ThreadStatus, reason: SuspendedReason | null): string | null {
  if (status === 'completed') return 'Unread chat';
  if (status === 'failed') return 'Error in chat';
  return isThreadNeedsAttention(status, reason) ? 'Chat action required' : null;
}
