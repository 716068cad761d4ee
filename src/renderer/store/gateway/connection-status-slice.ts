import type { AppSlice } from '../app-state';
import type { StoreView } from '../store-view';

export type ConnectionStatus = 'offline' | 'connecting' | 'connected';

export interface ConnectionStatusSlice {
  /** Follows the machine's network from the window's start on. */
  networkOnline: boolean;
}

export const createConnectionStatusSlice: AppSlice<ConnectionStatusSlice> = () => ({ networkOnline: true });

/**
 * Whether messages can be sent: only while "connected". For a thread, its feed must not have failed either. A feed that
 * is still being opened counts as connected, so that somebody who comes back to a thread can press Enter at once.
 */
export function selectConnectionStatus({ app, domain }: StoreView, threadId: string | null): ConnectionStatus {
  if (!app.networkOnline) return 'offline';
  if (!domain.notificationConnected) return 'connecting';
  return threadId && domain.threadFeedConnected.get(threadId) === false ? 'connecting' : 'connected';
}
