import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { endSession, startSession } from './running-session';
import { sessionCache } from './session-cache';

beforeEach(() => {
  vi.stubGlobal('desktopBridge', { getDeviceId: async () => null });
});

afterEach(() => {
  endSession();
  vi.unstubAllGlobals();
});

test('what was stored earliest makes room, and the next user finds nothing', () => {
  const cache = sessionCache<string>(2);
  const held = () => ['a', 'b', 'c'].map(cache.get);
  startSession();
  cache.set('a', '1');
  cache.set('b', '2');
  cache.set('a', '3');
  expect(held()).toEqual(['3', '2', undefined]);
  cache.set('c', '4');
  expect(held()).toEqual([undefined, '2', '4']);
  endSession();
  cache.set('a', 'late');
  startSession();
  expect(held()).toEqual([undefined, undefined, undefined]);
});
