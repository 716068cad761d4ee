// Builds every part that runs: the page, the bridge script, the main process, and the local gateway and toolbox. `node
// scripts/build.mjs main gateway` builds only these two. A part whose sources did not change is not built again.
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { buildValues } from './build-values.mjs';
import { needWritable, root } from './set-up.mjs';

const values = buildValues();

/** Libraries that load binaries or choose their files at run time. They stay outside of the bundles. */
export const external = ['@napi-rs/keyring', 'dbus-native'];

/** @returns {import('vite').InlineConfig} */
export const program = (name, input) => ({
  configFile: false,
  root,
  define: values,
  logLevel: 'warn',
  ssr: { noExternal: true, external, target: 'node' },
  build: {
    ssr: true,
    outDir: `out/${name}`,
    emptyOutDir: true,
    target: 'node20',
    minify: false,
    sourcemap: true,
    rolldownOptions: { input, output: { entryFileNames: '[name].js' } },
  },
});

/** Builds a script that runs in the page before the page's own code. */
const pageScript = (name, entry) => ({
  configFile: false,
  root,
  define: values,
  logLevel: 'warn',
  build: {
    outDir: `out/${name}`,
    emptyOutDir: true,
    target: 'esnext',
    lib: { entry, formats: ['iife'], name, fileName: () => 'index.js' },
  },
});

const parts = {
  renderer: {
    sources: ['src/renderer', 'src/shared', 'packages'],
    config: () => ({ configFile: join(root, 'vite.config.ts'), root: join(root, 'src/renderer'), logLevel: 'warn' }),
  },
  bridge: { sources: ['src/bridge', 'src/shared'], config: () => pageScript('bridge', 'src/bridge/index.ts') },
  main: {
    sources: ['src/main', 'src/shared', 'packages', 'platform/shell'],
    config: () => program('main', { index: 'src/main/index.ts' }),
  },
  gateway: {
    sources: ['platform/gateway', 'resources'],
    config: () => program('gateway', { index: 'platform/gateway/src/index.ts' }),
  },
  toolbox: {
    sources: ['platform/toolbox'],
    config: () =>
      program('toolbox', {
        index: 'platform/toolbox/src/index.ts',
        module: 'platform/toolbox/src/module.ts',
        worker: 'platform/toolbox/src/worker.ts',
      }),
  },
};

/** Returns a hash that changes whenever a source file, the installed packages or a build setting does. */
function fingerprint(sources) {
  const hash = createHash('sha256').update(JSON.stringify(values));
  const shared = ['package-lock.json', 'vite.config.ts', 'scripts/build.mjs'];
  for (const path of [...shared, ...sources.flatMap(filesIn)]) {
    const { mtimeMs, size } = statSync(join(root, path));
    hash.update(`${path} ${mtimeMs} ${size}\n`);
  }
  return hash.digest('hex');
}

function filesIn(folder) {
  return readdirSync(join(root, folder), { withFileTypes: true, recursive: true })
    .filter((entry) => entry.isFile() && !/\.test\.tsx?$/.test(entry.name))
    .map((entry) => join(entry.parentPath, entry.name).slice(root.length + 1))
    .sort();
}

/** On a slow machine, the builder would tell users which of its steps take long. */
const rolldownOptions = { checks: { bundlerTimings: false } };
const withoutTimings = { build: { rolldownOptions }, worker: { rolldownOptions } };

async function buildPart(name) {
  const part = parts[name];
  const stamp = join(root, 'out', name, '.sources');
  const sources = fingerprint(part.sources);
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === sources) return;
  for (const folder of ['out', 'node_modules']) needWritable(join(root, folder), 50);
  const { build, mergeConfig } = await import('vite'); // loaded late, since it is slow and mostly not needed
  await build(mergeConfig(part.config(), withoutTimings));
  writeFileSync(stamp, sources);
}

export async function buildParts(names = Object.keys(parts)) {
  const { NODE_ENV } = process.env; // a test run sets it for its own pages, and may start this build
  process.env.NODE_ENV = 'production';
  try {
    await Promise.all(names.map(buildPart));
  } finally {
    if (NODE_ENV === undefined) delete process.env.NODE_ENV;
    else process.env.NODE_ENV = NODE_ENV;
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const wanted = process.argv.slice(2);
  for (const name of wanted) if (!Object.hasOwn(parts, name)) throw new Error(`There is no part "${name}".`);
  await buildParts(wanted.length ? wanted : undefined);
}
