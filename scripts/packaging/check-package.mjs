import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { isReleaseBuild } from '../build-values.mjs';
import { licenceOfNode } from './licences.mjs';

export const MACHINES = ['darwin-arm64', 'darwin-x64', 'linux-x64'];

/** Throws if the application can't run on this kind of machine. */
export function assertMachine(platform = process.platform, arch = process.arch) {
  const machine = `${platform}-${arch}`;
  if (!MACHINES.includes(machine)) throw new Error(`no toolbox-native triple for ${machine}`);
}

/** Throws if the toolbox of a release isn't there: our own one knows only the local gateway. */
export function assertToolbox(root) {
  const missing = Object.keys(RELEASE_TOOLBOX).filter((file) => !existsSync(join(root, file)));
  if (missing.length === 0) return;
  throw new Error(`A release takes the toolbox that its gateway knows: put it at ${missing.join(' and ')}.`);
}

/**
 * Throws if this Node.js can't go into installers. That of some distributions is a small program that needs the
 * distribution's own libraries.
 */
export function assertInstallersCanBeMade() {
  assertMachine();
  const settings = Object.entries(process.config.variables);
  const needsLibraries = settings.some(([name, value]) => name.startsWith('node_shared') && value === true);
  if (needsLibraries || !licenceOfNode()) {
    throw new Error(
      `Installers take a Node.js from https://nodejs.org: ${process.execPath} is not whole without others.`,
    );
  }
}

/** The files of a version without which it can't start. Those that they name in their `assets` are checked, too. */
const CRITICAL_ASSETS = {
  node: 'Node.js',
  'out/main/index.js': 'main bundle',
  'out/bridge/index.js': 'bridge script',
  'out/renderer/index.html': 'page',
  'resources/icon.png': 'icon',
};
const OWN_TOOLBOX = {
  'out/toolbox/index.js': 'toolbox program',
  'out/toolbox/module.js': 'toolbox module',
  'out/toolbox/worker.js': 'toolbox module',
};
const RELEASE_TOOLBOX = {
  'resources/vorn-toolbox-user': 'toolbox program',
  'resources/vorn-toolbox-native.node': 'toolbox module',
};

/**
 * Throws if a package would not start, before anyone installs it.
 *
 * @param {import('./application-folder.mjs').PackagedApplication} packaged
 */
export function assertCriticalAssets({ dir, versionDir, identity }) {
  assertAsset(join(dir, identity.executableName), 'launcher');
  const toolbox = isReleaseBuild() ? RELEASE_TOOLBOX : OWN_TOOLBOX;
  for (const [file, reason] of Object.entries({ ...CRITICAL_ASSETS, ...toolbox })) {
    const path = join(versionDir, file);
    assertAsset(path, reason);
    if (!/\.(html|js)$/.test(file)) continue;
    const parts = readFileSync(path, 'utf8').matchAll(/["'`](\.\/assets\/[^"'`]+\.(?:css|js))["'`]/g);
    for (const [, part] of parts) assertAsset(join(dirname(path), part), reason);
  }
}

function assertAsset(path, reason) {
  if (!existsSync(path)) throw new Error(`[assertCriticalAssets] missing ${path} — ${reason}`);
  if (statSync(path).size === 0) throw new Error(`[assertCriticalAssets] empty ${path} — ${reason}`);
}

/**
 * Throws if a package lacks the settings for updates. Such an application runs well but never updates, which nobody
 * would notice before the next release.
 *
 * @param {import('./application-folder.mjs').PackagedApplication} packaged
 */
export function assertUpdateSettings({ versionDir }) {
  const path = join(versionDir, 'package.json');
  const { updates } = JSON.parse(readFileSync(path, 'utf8'));
  if (!updates?.url) throw new Error(`${path} names no feed: set VORN_UPDATES_URL.`);
  if (!updates.publicKey) throw new Error(`${path} has no key to updates: set VORN_UPDATES_PUBLIC_KEY.`);
}

/** Throws if macOS would refuse a signed application. */
export function assertSignature(path) {
  const verify = ['--verify', '--deep', '--strict', '--verbose=2', path];
  const { error, signal, status, stderr } = spawnSync('codesign', verify, { encoding: 'utf8' });
  if (error) throw new Error(`spawn codesign: ${error.message}`);
  if (status === 0) return;
  const detail = signal ? `signal ${signal}` : `exit ${status}`;
  throw new Error(
    `codesign --verify failed for ${path} (${detail}):\n${stderr.trim()}\nA postPackage hook is likely mutating the bundle after sign.`,
  );
}
