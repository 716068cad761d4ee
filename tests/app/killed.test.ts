import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { launch } from './launch';

async function killBrowser(page: Page) {
  const session = await page.context().browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {};
  const browser = processInfo.find(({ type }) => type === 'browser');
  if (!browser) throw new Error('There is no browser.');
  process.kill(browser.id, 'SIGKILL');
}

test('a window whose browser is killed starts again as it was seconds before', async () => {
  const profile = await mkdtemp(join(tmpdir(), 'vorn-killed-'));
  const first = await launch({ profile });
  await first.page.waitForFunction(() => localStorage.getItem('vorn:store'));
  await first.page.evaluate(() => {
    const record = JSON.parse(localStorage.getItem('vorn:store') ?? '');
    record.state.leftSidebarWidth = 333;
    localStorage.setItem('vorn:store', JSON.stringify(record));
  });
  await delay(2500);
  const ended = once(first.process, 'exit');
  await killBrowser(first.page);
  await ended;

  const second = await launch({ profile });
  const text = await second.page.evaluate(() => localStorage.getItem('vorn:store'));
  expect(JSON.parse(text ?? '').state).toMatchObject({ environment: 'local', leftSidebarWidth: 333 });
  await second.close();
  await rm(profile, { recursive: true });
});
