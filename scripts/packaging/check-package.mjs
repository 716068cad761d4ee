import { existsSync, readFileSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';

export const MACHINES = ['darwin-arm64', 'darwin-x64', 'linux-x64'];

/** The application runs on these alone. */
export function assertMachine(platform = process.platform, arch = process.arch) {
  const machine = `${platform}-${arch}`;
  if (!MACHINES.includes(machine)) throw new Error(`no toolbox-native triple for ${machine}`);
}

/**
 * Stops a package that would not start before anyone installs it.
 *
 * @param {import('./application-folder.mjs').PackagedApplication} packaged
 */
export function assertCriticalAssets({ dir, versionDir, identity }) {
  assertAsset(join(dir, identity.executableName), 'launcher');
  assertAsset(join(versionDir, 'node'), 'Node.js');
  assertAsset(join(versionDir, 'out/main/index.js'), 'main bundle');
  assertAsset(join(versionDir, 'out/bridge/index.js'), 'bridge script');
  const page = join(versionDir, 'out/renderer/index.html');
  assertAsset(page, 'page');
  for (const [, file] of readFileSync(page, 'utf8').matchAll(/(?:src|href)="(.+?\.(?:js|css))"/g)) {
    assertAsset(join(dirname(page), file), file.endsWith('.css') ? 'stylesheet of the page' : 'script of the page');
  }
  assertAsset(join(versionDir, 'out/toolbox/index.js'), 'toolbox program');
  assertAsset(join(versionDir, 'out/toolbox/module.js'), 'toolbox module');
  assertAsset(join(versionDir, 'resources/icon.png'), 'icon');
}

function assertAsset(path, reason) {
  if (!existsSync(path)) throw new Error(`[assertCriticalAssets] missing ${path} — ${reason}`);
  if (statSync(path).size === 0) throw new Error(`[assertCriticalAssets] empty ${path} — ${reason}`);
}

/**
 * An application without them runs well, but for ever as it is. Nobody would notice before the next release.
 *
 * @param {import('./application-folder.mjs').PackagedApplication} packaged
 */
export function assertUpdateSettings({ versionDir }) {
  const path = join(versionDir, 'package.json');
  const { updates } = JSON.parse(readFileSync(path, 'utf8'));
  if (!updates?.url) throw new Error(`${path} names no feed: set VORN_UPDATES_URL.`);
  if (!updates.publicKey) throw new Error(`${path} has no key to updates: set VORN_UPDATES_PUBLIC_KEY.`);
}
