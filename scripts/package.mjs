// `npm run package -- DIR`: a folder that is the application. It needs neither this checkout nor Node.js, and it can
// update itself. `platform/shell/src/updater/installation.ts` tells how it is laid out.
import {
  chmodSync,
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { join, resolve } from 'node:path';
import { buildParts, external } from './build.mjs';
import { fail, root, setUp } from './set-up.mjs';

const [target] = process.argv.slice(2);
if (!target) fail('npm run package -- DIR');
if (process.platform === 'win32') fail('The application can be packaged on Linux and macOS alone.');
const dir = resolve(target);
const isPackage = existsSync(join(dir, 'versions')) && existsSync(join(dir, 'current'));
if (existsSync(dir) && readdirSync(dir).length > 0 && !isPackage) fail(`${dir} holds something else.`);

setUp();
const manifest = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
const { name, version } = manifest;
const next = `${dir}.next`; // a build that fails leaves the earlier package as it was
const versionDir = join(next, 'versions', version);
rmSync(next, { recursive: true, force: true });
mkdirSync(versionDir, { recursive: true });

const parts = ['renderer', 'bridge', 'main', 'toolbox'];
await buildParts(parts);
for (const part of parts) {
  const filter = (path) => !/\.(map|sources)$/.test(path);
  cpSync(join(root, 'out', part), join(versionDir, 'out', part), { recursive: true, filter });
}
const { VORN_UPDATES_URL, VORN_UPDATES_PUBLIC_KEY, VORN_RELEASE_BUILD, VORN_PRODUCTION_GATEWAY } = process.env;
const updates = {
  url: VORN_UPDATES_URL ?? '',
  publicKey: VORN_UPDATES_PUBLIC_KEY ?? '',
};
writeFileSync(join(versionDir, 'package.json'), JSON.stringify({ name, version, type: 'module', updates }));
copyFileSync(process.execPath, join(versionDir, 'node'));
cpSync(join(root, 'resources'), join(versionDir, 'resources'), { recursive: true });
for (const library of withDependencies(external)) {
  const path = join('node_modules', library);
  cpSync(join(root, path), join(versionDir, path), { recursive: true, dereference: true });
}

writeFileSync(join(next, 'current'), `${version}\n`);
writeFileSync(
  join(next, 'vorn'),
  `#!/bin/sh
# Starts the version that "current" names.
here=$(dirname "$(readlink -f "$0")")
read -r version < "$here/current"
exec "$here/versions/$version/node" "$here/versions/$version/out/main/index.js" "$@"
`,
);
chmodSync(join(next, 'vorn'), 0o755);

rmSync(dir, { recursive: true, force: true });
renameSync(next, dir);
console.log(`${join(dir, 'vorn')} starts Vorn ${version}.`);
if (!updates.url || !updates.publicKey) {
  console.log('It will not update itself: that takes VORN_UPDATES_URL and VORN_UPDATES_PUBLIC_KEY.');
}
if (VORN_RELEASE_BUILD === '1' && !VORN_PRODUCTION_GATEWAY) {
  console.log('It will find no gateway: VORN_PRODUCTION_GATEWAY is not set.');
}

/** Optional ones are there when they fit this machine. */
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
