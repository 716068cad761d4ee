import { expect, test } from 'vitest';
import type { StoreView } from '../store-view';
import { selectConnectionStatus } from './connection-status-slice';

test.each([
  ['offline', { networkOnline: false, notificationConnected: true, currentThreadId: null }],
  ['connecting', { networkOnline: true, notificationConnected: false, currentThreadId: null }],
  ['connecting', { networkOnline: true, notificationConnected: true, currentThreadId: 'cut off' }],
  ['connected', { networkOnline: true, notificationConnected: true, currentThreadId: 'followed' }],
  ['connected', { networkOnline: true, notificationConnected: true, currentThreadId: null }],
])('%s: %j', (status, { notificationConnected, ...app }) => {
  const threadFeedConnected = new Map([
    ['followed', true],
    ['cut off', false],
  ]);
  const view = { app, domain: { notificationConnected, threadFeedConnected } } as unknown as StoreView;
  expect(selectConnectionStatus(view)).toBe(status);
});
