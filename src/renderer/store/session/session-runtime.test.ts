import type { NotificationPort } from '@vorn/client-core/notifications/notification-socket';
import { expect, test } from 'vitest';
import { createSessionCredential } from '../gateway/session-credential';
import { createSessionRuntime } from './session-runtime';

function start() {
  const credential = createSessionCredential();
  const socket: string[] = [];
  const loads: string[] = [];
  const notifications: NotificationPort = {
    open: () => socket.push('open'),
    close: () => socket.push('close'),
    rearm: () => socket.push('rearm'),
    cursorStorage: { get: async () => null, set: async () => {}, removeByPrefix: async () => {} },
    environment: () => 'local',
    getVisibleThreadId: () => null,
  };
  const runtime = createSessionRuntime({
    token: credential,
    ports: {
      http: {
        async json(_method, path) {
          loads.push(path.replace(/\?.*/, ''));
          throw new Error('unreachable');
        },
        async *stream() {},
      },
      onHttpError() {},
      policyBricks: { noteBuildFloor() {} },
      getDeviceId: async () => null,
      notifications,
    },
  });
  return { credential, loads, runtime, takeSocketCalls: () => socket.splice(0) };
}

test('a new token revives the sockets of a session that wants them', () => {
  const { credential, runtime, takeSocketCalls } = start();
  credential.adopt('a');
  expect(takeSocketCalls()).toEqual([]);
  runtime.resume();
  expect(takeSocketCalls()).toContain('open');
  for (const token of ['b', 'b', null]) credential.adopt(token);
  expect(takeSocketCalls()).toEqual(['rearm']);
  runtime.suspend();
  expect(takeSocketCalls()).toContain('close');
  credential.adopt('c');
  expect(takeSocketCalls()).toEqual([]);
  runtime.resume();
  runtime.dispose();
  takeSocketCalls();
  credential.adopt('d');
  expect(takeSocketCalls()).toEqual([]);
});

test('the first load ends also when nothing can be had', async () => {
  const { loads, runtime } = start();
  await runtime.boot();
  expect(loads.toSorted()).toEqual([
    '/api/dashboard/latest',
    '/api/devices',
    '/api/integrations/catalog',
    '/api/models',
    '/api/projects',
    '/api/settings',
    '/api/tasks',
    '/api/usage',
    '/api/workspaces',
  ]);
  runtime.dispose();
});
