import { afterEach, expect, test, vi } from 'vitest';
import { watchClock, watchLoginManager } from './power';
import { startTestBus } from './test-bus';

afterEach(() => {
  vi.useRealTimers();
});

test('the login manager announces sleep and waking up', async () => {
  const bus = await startTestBus();
  const login = await bus.startProgram('org.freedesktop.login1');
  const tell = vi.fn();
  const stop = await watchLoginManager(bus.address, tell);

  const path = '/org/freedesktop/login1';
  for (const begins of [true, false]) {
    login.sendSignal(path, 'org.freedesktop.login1.Manager', 'PrepareForSleep', 'b', [begins]);
  }
  await vi.waitFor(() => expect(tell.mock.calls).toEqual([['suspend'], ['resume']]));
  stop();
  await bus.close();
});

test('without it, a clock that jumped ahead tells that the machine slept', () => {
  vi.useFakeTimers();
  const tell = vi.fn();
  const stop = watchClock(tell);
  vi.advanceTimersByTime(60_000);
  expect(tell).not.toHaveBeenCalled();
  vi.setSystemTime(Date.now() + 600_000);
  vi.advanceTimersByTime(60_000);
  expect(tell.mock.calls).toEqual([['resume']]);
  stop();
  expect(vi.getTimerCount()).toBe(0);
});
