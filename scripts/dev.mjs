// `npm run dev`: like `./start`, but with the page from a development server, which shows every change at once.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { root, setUp } from './set-up.mjs';

await setUp();
const { createServer } = await import('vite');
const server = await createServer({
  configFile: join(root, 'vite.config.ts'),
  root: join(root, 'src/renderer'),
  server: { host: '127.0.0.1' }, // another account could listen on "localhost" over IPv6
});
await server.listen();
const [url] = server.resolvedUrls.local;
const application = spawn(process.execPath, [join(root, 'scripts/start.mjs'), ...process.argv.slice(2)], {
  stdio: 'inherit',
  env: { ...process.env, VORN_PAGE_SERVER: url },
}).on('exit', (code) => process.exit(code ?? 1));
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => application.kill(signal));
