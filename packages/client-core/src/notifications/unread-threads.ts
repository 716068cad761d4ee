import { keepLatest } from '@vorn/gateway-api/keep-latest';

/** The threads that the user has yet to read, with the newest notification of each; the latest come last. */
export type UnreadThreads = ReadonlyMap<string, number>;

const UNACKED_CAP = 2000;

/** Above `cap`, drops the thread that was recorded longest ago. Returns the same map when nothing changed. */
export function recordUnackedSeq(map: UnreadThreads, threadId: string, seq: number, cap = UNACKED_CAP): UnreadThreads {
  const known = map.get(threadId);
  if (known !== undefined && known >= seq) return map;
  const next = new Map(map);
  keepLatest(next, threadId, seq, cap);
  return next;
}

/** Returns the same map when nothing changed. */
export function clearUnackedSeq(map: UnreadThreads, threadId: string): UnreadThreads {
  if (!map.has(threadId)) return map;
  const next = new Map(map);
  next.delete(threadId);
  return next;
}

/** Whether a thread's change of status is old news, was seen as it happened, or makes the thread unread. */
export function transitionAckDecision(transition: {
  source: 'live' | 'backfill';
  acknowledgedAt: string | null;
  isCurrentThread: boolean;
}): 'ignore' | 'ack' | 'record' {
  const { source, acknowledgedAt, isCurrentThread } = transition;
  if (source === 'backfill') return acknowledgedAt === null ? 'record' : 'ignore';
  return isCurrentThread ? 'ack' : 'record';
}
