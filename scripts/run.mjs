// Runs a TypeScript file of this project on Node.js: `node scripts/run.mjs tests/bench/run.ts --json`.
import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { createServer, createServerModuleRunner } from 'vite';
import { buildValues } from './build-values.mjs';
import { fail, root } from './set-up.mjs';

const [file = '', ...args] = process.argv.slice(2);
if (!/\.ts$/.test(file) || !existsSync(file)) fail(`node scripts/run.mjs FILE.ts: there is no "${file}".`);
process.argv.splice(1, process.argv.length - 1, file, ...args);

const server = await createServer({
  configFile: false,
  root,
  define: buildValues(),
  logLevel: 'error',
  appType: 'custom',
  optimizeDeps: { noDiscovery: true },
  server: { middlewareMode: true, hmr: false, ws: false, watch: null },
});
const runner = createServerModuleRunner(server.environments.ssr);
try {
  await runner.import(resolve(file));
} finally {
  await runner.close();
  await server.close();
}
