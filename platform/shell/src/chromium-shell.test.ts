import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShell } from './chromium-shell';
import type { Shell, ShellWindow } from './shell';

const origin = 'https://ui.test.invalid';
const profileDir = mkdtempSync(join(tmpdir(), 'vorn-shell-'));
let shell: Shell;
let client: Browser;
let window: ShellWindow;
let page: Page;

beforeAll(async () => {
  shell = await openShell({
    profileDir,
    origin,
    headless: true,
    testPort: true,
    contentSecurityPolicy: "default-src 'self'; style-src 'unsafe-inline'",
    bridgeScript: `(port) => { globalThis.bridge = port; }`,
    decidePermission: (name) => name !== 'camera',
    serve: async () => ({ status: 200, headers: { 'Content-Type': 'text/html' }, body: Buffer.from('<h1>hi') }),
  });
  client = await chromium.connectOverCDP(shell.testEndpoint ?? '');
  const opened = client.contexts()[0]?.waitForEvent('page');
  window = await shell.createWindow({ path: '/index.html', bounds: { x: 10, y: 20, width: 800, height: 600 } });
  page = (await opened) as Page;
});

afterAll(async () => {
  await client.close();
  await shell.quit();
  rmSync(profileDir, { recursive: true });
});

test('first', async () => {
  shell.handle('echo', (_from, value) => value);
  console.log(await page.content(), await page.evaluate('bridge.request("echo", {a: 1})'), await window.getBounds());
  expect(await page.evaluate('bridge.request("echo", {a: 1})')).toEqual({ a: 1 });
});
