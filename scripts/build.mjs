// Builds every part that runs: the page, the bridge script, the main process, and the local gateway and toolbox.
// `node scripts/build.mjs main gateway` builds just these.
import { resolve } from 'node:path';
import { build } from 'vite';
import { buildValues } from './build-values.mjs';

const root = resolve(import.meta.dirname, '..');

/** Libraries that load binaries or pick their files at run time stay outside the bundle. */
const external = ['@napi-rs/keyring', 'dbus-native'];

const program = (name, input) => ({
  configFile: false,
  root,
  define: buildValues(),
  logLevel: 'warn',
  ssr: { noExternal: true, external, target: 'node' },
  build: {
    ssr: true,
    outDir: `out/${name}`,
    emptyOutDir: true,
    target: 'node20',
    minify: false,
    sourcemap: true,
    rollupOptions: { input, output: { entryFileNames: '[name].js' } },
  },
});

/** A plain script that runs in the page before the page's own code. */
const pageScript = (name, entry) => ({
  configFile: false,
  root,
  define: buildValues(),
  logLevel: 'warn',
  build: {
    outDir: `out/${name}`,
    emptyOutDir: true,
    target: 'esnext',
    lib: { entry, formats: ['iife'], name, fileName: () => 'index.js' },
  },
});

const parts = {
  renderer: { configFile: `${root}/vite.config.ts`, logLevel: 'warn' },
  bridge: pageScript('bridge', 'src/bridge/index.ts'),
  main: program('main', { index: 'src/main/index.ts' }),
  gateway: program('gateway', { index: 'platform/gateway/src/index.ts' }),
  toolbox: program('toolbox', { index: 'platform/toolbox/src/index.ts', module: 'platform/toolbox/src/module.ts' }),
};

const wanted = process.argv.slice(2);
for (const name of wanted) if (!Object.hasOwn(parts, name)) throw new Error(`There is no part "${name}".`);
await Promise.all((wanted.length ? wanted : Object.keys(parts)).map((name) => build(parts[name])));
