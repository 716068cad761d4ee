import { useEffect, useState } from 'react';
import { type ConnectionStatus, selectConnectionStatus } from '../../store/gateway/connection-status-slice';
import { useStoreView } from '../../store/store-view';

const DEBOUNCE_MS = 3000;

/** For the composer of that thread, or of none. */
export function useConnectionStatus(threadId: string | null): ConnectionStatus {
  return useStoreView((view) => selectConnectionStatus(view, threadId));
}

/**
 * For display: a short loss never shows, and the end of a long one shows at once. Threads out of view are not connected,
 * which is no loss when they come back.
 */
export function useStableConnectionStatus(threadId: string | null, isInView = true): ConnectionStatus {
  const status = useConnectionStatus(threadId);
  const [lasting, setLasting] = useState<ConnectionStatus>('connected');
  useEffect(() => {
    if (status === 'connected' || !isInView) return setLasting('connected');
    const timer = setTimeout(() => setLasting(status), DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [status, isInView]);
  return status === 'connected' ? status : lasting;
}
