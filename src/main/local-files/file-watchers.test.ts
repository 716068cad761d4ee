import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { afterAll, expect, test, vi } from 'vitest';
import { FakeWindow } from '../fake-shell';
import { FileWatchers } from './file-watchers';

const dir = mkdtempSync(join(tmpdir(), 'file-watchers-'));
afterAll(() => rmSync(dir, { recursive: true }));

const page = (id: string) => new FakeWindow(id, { x: 0, y: 0, width: 1, height: 1 }, { path: '/' });

test('tells every page that watches a file, until it stops or is gone', async () => {
  const path = join(dir, 'notes');
  const clock = createDrivenClock();
  const watchers = new FileWatchers(clock);
  const [stays, leaves, crashes] = [page('stays'), page('leaves'), page('crashes')];
  const polled = () => vi.waitFor(() => expect(clock.pending).toBe(1));
  const change = async (text: string) => {
    await polled();
    writeFileSync(path, text);
    clock.advance(1000);
    await polled();
    clock.advance(1000); // unchanged, so there is nothing to report
    await polled();
  };
  const told = () => [stays, leaves, crashes].map(({ sent }) => sent.length);

  for (const window of [stays, leaves, crashes]) watchers.watch(window, path);
  await change('it appears');
  expect(stays.sent).toEqual([['onFileChanged', path]]);
  expect(told()).toEqual([1, 1, 1]);

  watchers.unwatch(leaves, path);
  crashes.happen('gone', 'crashed', 11);
  await change('it changes');
  expect(told()).toEqual([2, 1, 1]);

  stays.happen('loading');
  expect(clock.pending).toBe(0);
  watchers.watch(stays, path);
  await change('the page has loaded again');
  expect(told()).toEqual([3, 1, 1]);

  await stays.close();
  watchers.watch(stays, path); // asked for just before the window closed
  expect(clock.pending).toBe(0);
});
