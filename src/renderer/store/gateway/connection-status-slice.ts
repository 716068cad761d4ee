import { selectThreadFeedConnected } from '@vorn/client-core/feed/messages-slice';
import type { AppSlice } from '../app-state';
import type { StoreView } from '../store-view';

export type ConnectionStatus = 'offline' | 'connecting' | 'connected';

export interface ConnectionStatusSlice {
  /** Follows the machine's network from the window's start on. */
  networkOnline: boolean;
}

export const createConnectionStatusSlice: AppSlice<ConnectionStatusSlice> = () => ({ networkOnline: true });

/** Messages can be sent only while connected. Those to a thread also need its feed. */
export function selectConnectionStatus({ app, domain }: StoreView, threadId: string | null): ConnectionStatus {
  if (!app.networkOnline) return 'offline';
  if (!domain.notificationConnected) return 'connecting';
  return threadId && !selectThreadFeedConnected(domain, threadId) ? 'connecting' : 'connected';
}
