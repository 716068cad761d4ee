import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createQuit, killAfter } from './quit';

test.each([
  ['that completes', () => Promise.resolve(), 0, [0]],
  ['that fails', () => Promise.reject(new Error('stuck')), 0, [1]],
  ['that hangs', () => new Promise<void>(() => {}), 9999, []],
  ['that hangs too long', () => new Promise<void>(() => {}), 10_000, [0]],
])('a quit %s', async (_name, shutDown, wait, exits) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const clock = createDrivenClock();
  const exit = vi.fn();
  const shutDownOnce = vi.fn(shutDown);
  const quit = createQuit({ clock, shutDown: shutDownOnce, exit, killAfter() {} });
  quit();
  quit();
  await clock.advanceAsync(wait);
  expect(shutDownOnce).toHaveBeenCalledOnce();
  expect(exit.mock.calls.flat()).toEqual(exits);
});

test('a process that cannot end is killed', async () => {
  const stuck = spawn(process.execPath, ['-e', 'for (;;);']);
  onTestFinished(() => void stuck.kill('SIGKILL'));
  killAfter(100, stuck.pid);
  expect(await once(stuck, 'exit')).toEqual([null, 'SIGKILL']);
});
