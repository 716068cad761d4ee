/*
 * Checks which condition wins when the connection status is derived: the machine's network first,
 * then the notification connection, then the feed of the thread that was asked about.
 */
import { expect, test } from 'vitest';
import type { StoreView } from '../store-view';
import { selectConnectionStatus } from './connection-status-slice';

test.each([
  ['offline', { networkOnline: false, notificationConnected: true, threadId: null }],
  ['connecting', { networkOnline: true, notificationConnected: false, threadId: null }],
  ['connecting', { networkOnline: true, notificationConnected: true, threadId: 'cut off' }],
  ['connected', { networkOnline: true, notificationConnected: true, threadId: 'being opened' }],
  ['connected', { networkOnline: true, notificationConnected: true, threadId: 'followed' }],
  ['connected', { networkOnline: true, notificationConnected: true, threadId: null }],
])('%s: %j', (status, { networkOnline, notificationConnected, threadId }) => {
  // 'being opened' is left out on purpose: the lookup gives undefined, which is not false, so that
  // thread counts as connected.
  const threadFeedConnected = new Map([
    ['followed', true],
    ['cut off', false],
  ]);
  // The thread in view belongs to another composer, and doesn't matter here.
  const app = { networkOnline, currentThreadId: 'cut off' };
  // The cast allows a view with little more than the fields that the selector reads.
  const view = { app, domain: { notificationConnected, threadFeedConnected } } as unknown as StoreView;
  expect(selectConnectionStatus(view, threadId)).toBe(status);
});
