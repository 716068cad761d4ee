import type { AppSlice } from '../app-state';
import type { StoreView } from '../store-view';

export type ConnectionStatus = 'offline' | 'connecting' | 'connected';

export interface ConnectionStatusSlice {
  /** Follows the machine's network from the window's start on. */
  networkOnline: boolean;
}

export const createConnectionStatusSlice: AppSlice<ConnectionStatusSlice> = () => ({ networkOnline: true });

/**
 * Messages can be sent only while connected. Those to a thread also need its feed. One that is only being opened counts as
 * there: whoever comes back to a thread and presses Enter at once has sent.
 */
export function selectConnectionStatus({ app, domain }: StoreView, threadId: string | null): ConnectionStatus {
  if (!app.networkOnline) return 'offline';
  if (!domain.notificationConnected) return 'connecting';
  return threadId && domain.threadFeedConnected.get(threadId) === false ? 'connecting' : 'connected';
}
