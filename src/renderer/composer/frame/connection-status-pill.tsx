import { CloudSync, WifiOff } from 'lucide-react';
import { useStableConnectionStatus } from './connection-status';

const LOOKS = {
  offline: { Icon: WifiOff, label: 'Offline' },
  connecting: { Icon: CloudSync, label: 'Connecting...' },
};

/** Says in the composer's toolbar why nothing can be sent. */
export function ConnectionStatusPill({ threadId }: { threadId: string | null }) {
  const status = useStableConnectionStatus(threadId);
  if (status === 'connected') return null;
  const { Icon, label } = LOOKS[status];
  return (
    // Without room for the words, they wrap to a second line, which is out of view.
    <span role="status" className="text-small text-muted flex h-4 min-w-3 flex-wrap gap-x-1.5 overflow-hidden">
      <Icon size={12} aria-hidden="true" className="h-4" />
      <span className="whitespace-nowrap">{label}</span>
    </span>
  );
}
