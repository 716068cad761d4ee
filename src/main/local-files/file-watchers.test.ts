import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { FakeWindow } from '../fake-shell';
import { FileWatchers } from './file-watchers';

const dir = mkdtempSync(join(tmpdir(), 'file-watchers-'));
afterAll(() => rmSync(dir, { recursive: true }));

const page = (id: string) => new FakeWindow(id, { x: 0, y: 0, width: 1, height: 1 }, { path: '/' });
const pollers = () => process.getActiveResourcesInfo().filter((name) => name === 'StatWatcher').length;
/** Longer than the time between two polls. */
const quiet = () => new Promise((resolve) => setTimeout(resolve, 60));

test('tells every page that watches a file, until it stops or is gone', async () => {
  const path = join(dir, 'notes');
  const watchers = new FileWatchers(10);
  const [stays, leaves, crashes] = ['stays', 'leaves', 'crashes'].map(page) as [FakeWindow, FakeWindow, FakeWindow];
  const change = async (text: string) => {
    await quiet();
    writeFileSync(path, text);
    await vi.waitFor(() => expect(stays.sent).toEqual([['file-changed', path]]));
    stays.sent.length = 0;
  };

  for (const window of [stays, leaves, crashes]) watchers.watch(window, path);
  await change('it appears');
  expect([leaves.sent, crashes.sent]).toEqual([[['file-changed', path]], [['file-changed', path]]]);

  watchers.unwatch(leaves, path);
  crashes.happen('gone', 'crashed', 11);
  await change('it changes');
  expect([leaves.sent.length, crashes.sent.length]).toEqual([1, 1]);

  stays.happen('loading');
  expect(pollers()).toBe(0);
  writeFileSync(path, 'nobody listens now');
  await quiet();
  expect(stays.sent).toEqual([]);

  watchers.watch(stays, path);
  await change('the page has loaded again');
  expect(pollers()).toBe(1);
  await stays.close();
  watchers.watch(stays, path); // asked for just before the end
  expect(pollers()).toBe(0);
});
