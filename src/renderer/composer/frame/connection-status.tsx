import { CloudSync, WifiOff } from 'lucide-react';
import { useEffect, useState } from 'react';
import { type ConnectionStatus, selectConnectionStatus } from '../../store/gateway/connection-status-slice';
import { useStoreView } from '../../store/store-view';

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

const DEBOUNCE_MS = 3000;

/** Returns how a thread is connected, or the window if there is no thread. */
export function useConnectionStatus(threadId: string | null): ConnectionStatus {
  return useStoreView((view) => selectConnectionStatus(view, threadId));
}

/** Like `useConnectionStatus`, for display: a loss shows only after some seconds, its end at once. */
export function useStableConnectionStatus(threadId: string | null): ConnectionStatus {
  const status = useConnectionStatus(threadId);
  const [lasting, setLasting] = useState<ConnectionStatus>('connected');
  useEffect(() => {
    if (status === 'connected') return setLasting(status);
    const timer = setTimeout(() => setLasting(status), DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [status]);
  return status === 'connected' ? status : lasting;
}
