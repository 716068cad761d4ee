import {
  chmodSync,
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { identityOf } from '../../src/main/identity.mjs';
import { buildParts, external } from '../build.mjs';
import { isReleaseBuild } from '../build-values.mjs';
import { root, setUp } from '../set-up.mjs';
import { assertCriticalAssets, assertMachine, assertToolbox } from './check-package.mjs';
import { licences } from './licences.mjs';
import { openToEveryone } from './open-to-everyone.mjs';

/** The file with all licences, in the folder of a version. */
export const LICENCES = 'licences.txt';

/**
 * What `packageApplication` has made.
 *
 * @typedef {object} PackagedApplication
 * @property {string} dir The folder that is the application; all installers carry it.
 * @property {string} versionDir Everything that runs.
 * @property {ReturnType<typeof identityOf>} identity
 * @property {string} version
 */

/**
 * Makes a folder that holds the whole application. It needs neither this checkout nor an installed Node.js, and it can
 * update itself: `platform/shell/src/updater/installation.ts` describes its layout.
 *
 * @returns {Promise<PackagedApplication>}
 */
export async function packageApplication(dist = join(root, 'dist')) {
  assertMachine();
  if (isReleaseBuild()) assertToolbox(root);
  await setUp();
  const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  const identity = identityOf(isReleaseBuild());
  const dir = join(dist, identity.executableName);
  const next = `${dir}.next`; // if the build fails, the earlier package stays as it was
  const packaged = { dir: next, versionDir: join(next, 'versions', version), identity, version };
  rmSync(next, { recursive: true, force: true });
  mkdirSync(packaged.versionDir, { recursive: true });

  const parts = ['renderer', 'bridge', 'main', ...(isReleaseBuild() ? [] : ['toolbox'])];
  await buildParts(parts);
  for (const part of parts) {
    copy(join('out', part), { filter: (path) => !/\.(map|sources)$/.test(path) });
  }
  copy('resources', { filter: (path) => !path.endsWith('.md') });
  for (const library of withDependencies(external)) copy(join('node_modules', library), { dereference: true });
  copyFileSync(process.execPath, join(packaged.versionDir, 'node'));
  const { VORN_UPDATES_URL: url = '', VORN_UPDATES_PUBLIC_KEY: publicKey = '' } = process.env;
  const manifest = { name: identity.executableName, version, type: 'module', updates: { url, publicKey } };
  writeFileSync(join(packaged.versionDir, 'package.json'), JSON.stringify(manifest));
  writeFileSync(join(packaged.versionDir, LICENCES), licences());

  writeFileSync(join(next, 'current'), `${version}\n`);
  const launcher = join(next, identity.executableName);
  copyFileSync(join(root, 'platform/shell/src/updater/launcher.sh'), launcher);
  chmodSync(launcher, 0o755);
  if (isReleaseBuild()) chmodSync(join(packaged.versionDir, 'resources/vorn-toolbox-user'), 0o755);
  openToEveryone(next);

  assertCriticalAssets(packaged);
  rmSync(dir, { recursive: true, force: true });
  renameSync(next, dir);
  if (!url || !publicKey) {
    console.warn('It will not update itself: that takes VORN_UPDATES_URL and VORN_UPDATES_PUBLIC_KEY.');
  }
  if (isReleaseBuild() && !process.env.VORN_PRODUCTION_GATEWAY) {
    console.warn('It will find no gateway: VORN_PRODUCTION_GATEWAY is not set.');
  }
  return { ...packaged, dir, versionDir: join(dir, 'versions', version) };

  function copy(path, options) {
    cpSync(join(root, path), join(packaged.versionDir, path), { recursive: true, ...options });
  }
}

/** Returns the libraries with all their dependencies. Optional ones are included if this machine has them. */
function withDependencies(libraries, found = new Set()) {
  for (const library of libraries) {
    const path = join(root, 'node_modules', library, 'package.json');
    if (found.has(library) || !existsSync(path)) continue;
    found.add(library);
    const { dependencies, optionalDependencies } = JSON.parse(readFileSync(path, 'utf8'));
    withDependencies(Object.keys({ ...dependencies, ...optionalDependencies }), found);
  }
  return found;
}
