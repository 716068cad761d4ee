import { useEffect, useState } from 'react';
import { type ConnectionStatus, selectConnectionStatus } from '../../store/gateway/connection-status-slice';
import { useStoreView } from '../../store/store-view';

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
