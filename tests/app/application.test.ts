import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Application, type LaunchOptions, launch } from './launch';

async function start(options?: LaunchOptions): Promise<Application> {
  const application = await launch(options);
  onTestFinished(() => application.close());
  return application;
}

/** The ids and command lines of all processes that the given one has started, and those have started. */
function descendantsOf(pid: number) {
  const all = execFileSync('ps', ['-eo', 'pid=,ppid=,args='], { encoding: 'utf8' })
    .trim()
    .split('\n')
    .map((line) => /^\s*(\d+)\s+(\d+)\s+(.*)$/.exec(line)?.slice(1) ?? [])
    .map(([id, parent, command]) => ({ id: Number(id), parent: Number(parent), command: String(command) }));
  const found = new Set([pid]);
  for (const { id, parent } of all) if (found.has(parent)) found.add(id);
  found.delete(pid);
  return all.filter(({ id }) => found.has(id));
}

test('a first start signs in, and a message comes back as the agent’s answer', async () => {
  const { page } = await start();
  await page.getByRole('button', { name: 'New thread' }).click();
  await page.getByRole('textbox', { name: 'Message' }).fill('What is in this folder?');
  await page.getByRole('button', { name: 'Send' }).click();
  const transcript = page.getByRole('log', { name: 'Transcript' });
  await transcript.getByText('What is in this folder?').waitFor();
  await page.getByRole('status', { name: 'Activity' }).getByText('completed').waitFor();
});

test('a page that crashes comes back by itself', async () => {
  const { page, attach } = await start();
  await page.getByRole('list', { name: 'Threads' }).waitFor();
  const session = await page.context().newCDPSession(page);
  const crashed = page.waitForEvent('crash');
  void session.send('Page.crash').catch(() => {}); // nobody is left to answer
  await crashed;
  await vi.waitFor(
    async () => {
      const next = await attach();
      await next.getByRole('list', { name: 'Threads' }).waitFor({ timeout: 2000 });
      expect(await next.evaluate(() => desktopBridge.getHostname())).not.toBe('');
    },
    { timeout: 20_000 },
  );
});

test('a killed main process leaves nothing running', async () => {
  const { page, process: started } = await start();
  await page.getByRole('list', { name: 'Threads' }).waitFor();
  const running = () => descendantsOf(started.pid as number);
  const partOf = (part: string) => running().find(({ command }) => command.includes(part));
  await vi.waitUntil(() => partOf('out/toolbox/index.js'), { timeout: 10_000 });
  const before = running();

  process.kill(partOf('out/main/index.js')?.id as number, 'SIGKILL');
  await once(started, 'exit');
  const isThere = ({ id, command }: { id: number; command: string }) => {
    try {
      return readFileSync(`/proc/${id}/cmdline`, 'utf8').split('\0').join(' ').trim() === command.trim();
    } catch {
      return false;
    }
  };
  await vi.waitUntil(() => !before.some(isThere), { timeout: 5000 });
});

test('a second launch hands over and ends', async () => {
  const { page, profile, gateway } = await start();
  await page.getByRole('list', { name: 'Threads' }).waitFor();
  const second = spawn(process.execPath, [
    join(import.meta.dirname, '../../scripts/start.mjs'),
    ...['--headless', '--profile', profile, '--gateway-port', new URL(gateway).port],
  ]);
  expect(await once(second, 'exit')).toEqual([0, null]);
  expect(await page.evaluate(() => desktopBridge.getHostname())).not.toBe('');
});

test('the application outlives the terminal that started it', async () => {
  const { page, process: started } = await start();
  started.stderr?.destroy();
  for (const address of ['file:///a', 'file:///b']) {
    await page.evaluate((refused) => desktopBridge.openExternal(refused), address); // writes a warning
  }
  expect(await page.evaluate(() => desktopBridge.getHostname())).not.toBe('');
});
