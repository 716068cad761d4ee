import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { identityOf } from '../../src/main/identity.mjs';
import { assertCriticalAssets, assertMachine, assertToolbox, assertUpdateSettings } from './check-package.mjs';

const assets = {
  'vorn-dev': 'launcher',
  'versions/1.2.3/node': 'Node.js',
  'versions/1.2.3/out/main/index.js': 'main bundle',
  'versions/1.2.3/out/main/assets/application-1.js': 'main bundle',
  'versions/1.2.3/out/bridge/index.js': 'bridge script',
  'versions/1.2.3/out/renderer/index.html': 'page',
  'versions/1.2.3/out/renderer/assets/index-1.js': 'page',
  'versions/1.2.3/out/renderer/assets/index-2.css': 'page',
  'versions/1.2.3/out/toolbox/index.js': 'toolbox program',
  'versions/1.2.3/out/toolbox/module.js': 'toolbox module',
  'versions/1.2.3/out/toolbox/worker.js': 'toolbox module',
  'versions/1.2.3/resources/icon.png': 'icon',
};
const contents: Record<string, string> = {
  'versions/1.2.3/out/main/index.js': 'import("./assets/application-1.js")',
  'versions/1.2.3/out/renderer/index.html':
    '<script src="./assets/index-1.js"></script><link rel="stylesheet" href="./assets/index-2.css">',
};
const contentOf = (path: string) => contents[path] ?? 'content';

let dir: string;
const packaged = () => ({
  dir,
  versionDir: join(dir, 'versions/1.2.3'),
  identity: identityOf(false, 'linux'),
  version: '1.2.3',
});

beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'package-'));
  for (const path of Object.keys(assets)) {
    mkdirSync(dirname(join(dir, path)), { recursive: true });
    writeFileSync(join(dir, path), contentOf(path));
  }
});
afterEach(() => rmSync(dir, { recursive: true }));

test('a package without one of the files that it takes to start is refused', () => {
  assertCriticalAssets(packaged());
  for (const [path, reason] of Object.entries(assets)) {
    const file = join(dir, path);
    rmSync(file);
    expect(() => assertCriticalAssets(packaged())).toThrow(`[assertCriticalAssets] missing ${file} — ${reason}`);
    writeFileSync(file, '');
    expect(() => assertCriticalAssets(packaged())).toThrow(`[assertCriticalAssets] empty ${file} — ${reason}`);
    writeFileSync(file, contentOf(path));
  }
});

test('a release is refused without the toolbox that its gateway knows', () => {
  const [program, module] = ['resources/vorn-toolbox-user', 'resources/vorn-toolbox-native.node'];
  expect(() => assertToolbox(dir)).toThrow(`put it at ${program} and ${module}.`);
  for (const file of [program, module]) writeFileSync(join(packaged().versionDir, file), '');
  assertToolbox(packaged().versionDir);
  vi.stubEnv('VORN_RELEASE_BUILD', '1');
  expect(() => assertCriticalAssets(packaged())).toThrow(/empty .*vorn-toolbox-user/);
  vi.unstubAllEnvs();
});

test.each([
  [undefined, 'VORN_UPDATES_URL'],
  [{ url: '', publicKey: 'key' }, 'VORN_UPDATES_URL'],
  [{ url: 'https://updates.example', publicKey: '' }, 'VORN_UPDATES_PUBLIC_KEY'],
])('a package that would never be updated lacks a setting: %o', (updates, setting) => {
  writeFileSync(join(packaged().versionDir, 'package.json'), JSON.stringify({ updates }));
  expect(() => assertUpdateSettings(packaged())).toThrow(setting);
});

test('there are packages for three kinds of machines', () => {
  assertMachine('linux', 'x64');
  assertMachine('darwin', 'arm64');
  expect(() => assertMachine('linux', 'arm64')).toThrow('no toolbox-native triple for linux-arm64');
  expect(() => assertMachine('win32', 'x64')).toThrow('no toolbox-native triple for win32-x64');
});
