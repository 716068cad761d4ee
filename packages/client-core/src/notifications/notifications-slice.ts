import type { Slice, VornState } from '../store/vorn-state';

export interface NotificationsSlice {
  notificationConnected: boolean;
  /** Grows whenever pushes may have been missed: at every connection, and when frames were lost. */
  pushEpoch: number;
  /** What the user is told about the connection; null while there is nothing to say. */
  statusMessage: string | null;
  /** The threads that the user has yet to read, with the newest notification of each; the latest come last. */
  unackedSeqByThread: ReadonlyMap<string, number>;

  connectNotifications(): void;
  disconnectNotifications(): void;
  /** There is a new token. */
  rearmNotifications(): void;
  /** The user has read the thread. */
  acknowledgeThreadNotifications(threadId: string): Promise<void>;
  markThreadUnread(threadId: string): void;
  /** Forgets how far every user's log was read. */
  resetNotificationsRuntime(): void;
}

export const createNotificationsSlice: Slice<NotificationsSlice> = () => () => ({
  notificationConnected: false,
  pushEpoch: 0,
  statusMessage: null,
  unackedSeqByThread: new Map(),
  connectNotifications() {},
  disconnectNotifications() {},
  rearmNotifications() {},
  async acknowledgeThreadNotifications() {},
  markThreadUnread() {},
  resetNotificationsRuntime() {},
});

export function selectThreadUnread(state: VornState, threadId: string) {
  return state.unackedSeqByThread.has(threadId);
}

/**
 * Equal tokens mean that every push between the two reads has arrived. There is none while pushes may be missed.
 */
export function selectPushContinuityToken(state: VornState): number | undefined {
  return state.notificationConnected ? state.pushEpoch : undefined;
}
