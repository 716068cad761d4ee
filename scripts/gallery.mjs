// `npm run gallery`: opens a browser with every part of the page's kit in all its states. `-- --no-open` opens none.
import { join } from 'node:path';
import { root, setUp } from './set-up.mjs';

await setUp();
const { createServer } = await import('vite');
const server = await createServer({
  configFile: join(root, 'vite.config.ts'),
  root: join(root, 'src/renderer'),
  // A cache of its own. Sharing it with a running `npm run dev` would load libraries twice into that page.
  cacheDir: join(root, 'node_modules/.vite-gallery'),
  publicDir: join(root, 'gallery-public'), // photos of people, which never reach the application
  define: { __VORN_CLIENT_VERSION__: '"gallery"', __VORN_RELEASE_BUILD__: 'false', __GITHUB_AVATARS__: '""' },
  optimizeDeps: { entries: ['gallery.html'] },
  server: { open: process.argv.includes('--no-open') ? false : '/gallery.html' },
});
await server.listen();
console.log(new URL('gallery.html', server.resolvedUrls.local[0]).href);
