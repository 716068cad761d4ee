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
    <span role="status" className="text-small text-muted flex shrink-0 items-center gap-1.5">
      <Icon size={12} aria-hidden="true" />
      {label}
    </span>
  );
}
