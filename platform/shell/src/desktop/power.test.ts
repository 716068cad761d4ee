import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { delayShutdown, watchClock, watchLoginManager } from './power';
import { startTestBus } from './test-bus';

afterEach(() => {
  vi.useRealTimers();
});

test('the login manager announces sleep, waking up and a shutdown', async () => {
  const bus = await startTestBus();
  const login = await bus.startProgram('org.freedesktop.login1');
  const tell = vi.fn();
  const stop = await watchLoginManager(bus.address, tell);

  const path = '/org/freedesktop/login1';
  for (const signal of ['PrepareForSleep', 'PrepareForShutdown']) {
    for (const begins of [true, false]) {
      login.sendSignal(path, 'org.freedesktop.login1.Manager', signal, 'b', [begins]);
    }
  }
  await vi.waitFor(() => expect(tell.mock.calls).toEqual([['suspend'], ['resume'], ['shutdown']]));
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

test('a shutdown waits until it is released', async () => {
  const dir = mkdtempSync(join(tmpdir(), 'power-'));
  onTestFinished(() => rmSync(dir, { recursive: true }));
  onTestFinished(() => void vi.unstubAllEnvs());
  const log = join(dir, 'log');
  const program = `#!/bin/sh\necho "$1 $2" > '${log}'\nshift 4\n"$@"\necho released >> '${log}'\n`;
  writeFileSync(join(dir, 'systemd-inhibit'), program, { mode: 0o755 });
  vi.stubEnv('PATH', `${dir}:${process.env.PATH}`);
  const failed = vi.fn();
  const release = delayShutdown('Vorn', failed);
  const logged = () => readFileSync(log, 'utf8');
  await vi.waitFor(() => expect(logged()).toBe('--what=shutdown --mode=delay\n'));
  release();
  await vi.waitFor(() => expect(logged()).toMatch(/released/));
  expect(failed).not.toHaveBeenCalled();
});
