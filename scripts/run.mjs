// Runs a TypeScript file of this project on Node.js: `node scripts/run.mjs tests/bench/run.ts --json`.
import { createServer, createServerModuleRunner } from 'vite';
import { buildValues } from './build-values.mjs';
import { root } from './set-up.mjs';

const [file, ...args] = process.argv.slice(2);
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
  await runner.import(`/${file}`);
} finally {
  await runner.close();
  await server.close();
}
