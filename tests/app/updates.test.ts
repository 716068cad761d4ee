import { execFileSync, spawn } from 'node:child_process';
import { generateKeyPairSync } from 'node:crypto';
import { once } from 'node:events';
import { cpSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { startGateway } from '@vorn/gateway/start-gateway';
import { type Browser, chromium } from 'playwright';
import { afterAll, beforeAll, expect, onTestFailed, test, vi } from 'vitest';
import type { Bucket } from '../../scripts/publishing/bucket.mjs';
import { offerRelease, uploadRelease } from '../../scripts/publishing/release.mjs';
import { identityOf } from '../../src/main/identity.mjs';
import { Person } from './page';

const scripts = resolve(import.meta.dirname, '../../scripts');
const dir = mkdtempSync(join(tmpdir(), 'updates-'));
const applications = join(dir, 'My applications');
const installed = join(applications, 'vorn-dev');
const newer = join(dir, 'newer');

const uploaded = new Map<string, Buffer | string>();
const bucket: Bucket = {
  read: async (key) => uploaded.get(key)?.toString() ?? null,
  write: async (key, content) => void uploaded.set(key, content),
};

/** Whether the server flips a byte in each file of the update. */
let damaging = true;
// A busy application may still use a connection that the server has just closed. One such failure ends a download.
const feed = createServer({ keepAliveTimeout: 75_000 }, (request, response) => {
  const file = Buffer.from(uploaded.get(String(request.url).slice(1)) ?? '');
  const middle = Math.floor(file.length / 2);
  if (damaging && request.url?.includes('/releases/')) file.writeUInt8(file.readUInt8(middle) ^ 1, middle);
  response.end(file);
});
let gateway: Awaited<ReturnType<typeof startGateway>>;
const clients: Browser[] = [];

beforeAll(async () => {
  gateway = await startGateway({ port: 0, data: 'memory' });
  await once(feed.listen(0, '127.0.0.1'), 'listening');
  const { publicKey, privateKey } = generateKeyPairSync('ed25519', {
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  });
  const settings = {
    VORN_UPDATES_URL: `http://127.0.0.1:${(feed.address() as AddressInfo).port}`,
    VORN_UPDATES_PUBLIC_KEY: publicKey,
  };
  execFileSync(process.execPath, [join(scripts, 'package.mjs'), applications], {
    env: { ...process.env, ...settings },
  });

  // The update is the same application with a higher version. It runs this machine's Node.js, which saves publishing
  // 100 MB.
  cpSync(installed, newer, { recursive: true });
  const version = readFileSync(join(newer, 'current'), 'utf8').trim();
  renameSync(join(newer, 'versions', version), join(newer, 'versions/99.0.0'));
  writeFileSync(join(newer, 'versions/99.0.0/node'), `#!/bin/sh\nexec "${process.execPath}" "$@"\n`);
  const packaged = {
    dir: newer,
    versionDir: join(newer, 'versions/99.0.0'),
    identity: identityOf(false),
    version: '99.0.0',
  };
  await uploadRelease(packaged, [], bucket, privateKey);
  await offerRelease('99.0.0', 'prod', bucket);
});
afterAll(async () => {
  for (const client of clients) {
    const [page] = client.contexts()[0]?.pages() ?? []; // a page is left only after a failure
    await page?.evaluate(() => void desktopBridge.closeWindow());
    await client.close();
  }
  feed.close();
  await gateway.close();
  rmSync(dir, { recursive: true });
});

async function pageAt(devtools: string) {
  const client = await chromium.connectOverCDP(devtools);
  clients.push(client);
  const page = client.contexts()[0]?.pages()[0];
  if (!page) throw new Error('The application has no window.');
  return page;
}

test('a damaged update is refused, a sound one offered, and the restart runs it, until the cache is cleaned', async () => {
  const profile = ['--profile', join(dir, 'profile'), '--gateway-port', String(gateway.port)];
  const command = [join(installed, 'vorn-dev'), ['--headless', '--test-port', ...profile]] as const;
  const options = { cwd: '/', env: { ...process.env, XDG_CACHE_HOME: join(dir, 'cache') } };
  const application = spawn(...command, options);
  let log = '';
  application.stderr.setEncoding('utf8').on('data', (text: string) => {
    log += text;
  });
  onTestFailed(() => console.error(log));
  const starts = createInterface({ input: application.stdout })[Symbol.asyncIterator]();
  const nextStart = async () => pageAt(JSON.parse((await starts.next()).value).devtools);

  const old = await nextStart();
  await vi.waitUntil(() => log.includes('[updater] error: '), { timeout: 60_000 });
  expect(log).toMatch(/\[updater\] error: .* of the update is damaged/);
  expect(log).not.toContain('update-downloaded');

  damaging = false;
  const before = log.length;
  await old.evaluate(() => {
    localStorage.setItem('kept', 'yes');
    return desktopBridge.checkForUpdate();
  });
  const end = /\[updater\] (update-downloaded|error:) .*/;
  await vi.waitUntil(() => end.test(log.slice(before)), { timeout: 120_000 });
  expect(end.exec(log.slice(before))?.[0]).toBe('[updater] update-downloaded 99.0.0');
  const person = new Person({ page: old });
  await person.beginReport('It is slow');
  await person.leaveReport();
  await person.installUpdate('99.0.0');
  expect(await person.wouldLose()).toEqual(['It is slow']);
  await person.leaveAnyway();

  const updated = await nextStart();
  const running = await updated.evaluate(async () => {
    const answer = new Promise((resolve) => {
      desktopBridge.onUpdateNotAvailable(resolve);
      desktopBridge.onUpdateDownloaded(() => resolve('the old version runs'));
    });
    await desktopBridge.checkForUpdateManual();
    return [await answer, localStorage.getItem('kept')];
  });
  expect(running).toEqual([{ version: '99.0.0' }, 'yes']);
  expect(readdirSync(join(dir, 'cache/vorn-dev/versions'))).toEqual(['99.0.0']);

  rmSync(join(dir, 'cache'), { recursive: true }); // includes the running version
  const link = `${identityOf(false).protocolScheme}://oauth/complete`;
  execFileSync(command[0], [...command[1], link], { ...options, stdio: 'ignore' });
  const backAtInstalled = await nextStart();
  await vi.waitUntil(() => log.slice(log.lastIndexOf('[updater] checking')).includes(`[deep-link] ${link}`));
  await backAtInstalled.evaluate(() => void desktopBridge.closeWindow());
  await once(application, 'close'); // versions write to the same files, so they must not overlap
});
