import { useEffect, useState } from 'react';
import { type ConnectionStatus, selectConnectionStatus } from '../../store/gateway/connection-status-slice';
import { useStoreView } from '../../store/store-view';

const DEBOUNCE_MS = 3000;

/** For the composer of that thread, or of none. */
export function useConnectionStatus(threadId: string | null): ConnectionStatus {
  return useStoreView((view) => selectConnectionStatus(view, threadId));
}

/** For display: a short loss never shows, and the end of a long one shows at once. */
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
