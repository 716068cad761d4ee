import { Line } from '../gallery/line';
import { ThreadDot } from './status-dot';

export const title = 'States of threads';

const THREADS = [
  { status: 'suspended', suspendedReason: 'awaiting_approval', isUnread: false },
  { status: 'completed', suspendedReason: null, isUnread: true },
  { status: 'running', suspendedReason: null, isUnread: true },
  { status: 'failed', suspendedReason: null, isUnread: true },
  { status: 'failed', suspendedReason: null, isUnread: false },
  { status: 'completed', suspendedReason: null, isUnread: false },
] as const;

export default function StatusDotSamples() {
  return (
    <Line>
      {THREADS.map(({ isUnread, ...thread }) => (
        <ThreadDot key={`${thread.status} ${isUnread}`} thread={thread} isUnread={isUnread} />
      ))}
    </Line>
  );
}
