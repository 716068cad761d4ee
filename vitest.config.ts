import { playwright } from '@vitest/browser-playwright';
import type { Plugin } from 'vite';
import { defineConfig, mergeConfig } from 'vitest/config';
import { findBrowser } from './platform/shell/src/find-browser.mjs';
import vite from './vite.config.ts';

process.env.NODE_ENV = 'test'; // somebody's may be "production", for which React has no tools for tests

/** Tests of code that keeps nothing in its modules. They share processes, so that none has to load everything anew. */
const SHARING = ['packages/**/*.test.ts', 'platform/gateway/**/*.test.ts', 'src/renderer/!(store)/**/*.test.ts'];

const unit = {
  sequence: { groupOrder: 1 }, // after the pages, whose movements a busy machine would disturb
  environment: 'node',
  testTimeout: 120_000, // the machine may be busy
  hookTimeout: 120_000,
  expect: { poll: { timeout: 60_000 } },
} as const;

/**
 * Sends modules to the browser without their source maps, which are longer than the modules. Vitest finds the places of
 * errors by maps that it keeps.
 */
const withoutSourceMaps: Plugin = {
  name: 'without-source-maps',
  configureServer({ middlewares }) {
    middlewares.use((_request, response, next) => {
      const end = response.end.bind(response);
      response.end = (content?: unknown) => {
        const map = typeof content === 'string' ? content.lastIndexOf('\n//# sourceMappingURL=data:') : -1;
        return end(map === -1 ? content : String(content).slice(0, map));
      };
      next();
    });
  },
};

/** Vitest has modules load others through an object that only its own pages have. */
const withImportsInFrames: Plugin = {
  name: 'with-imports-in-frames',
  transformIndexHtml: (_html, { path }) =>
    path.endsWith('/frame.html')
      ? [{ tag: 'script', children: 'globalThis.__vitest_browser_runner__ = { wrapDynamicImport: (load) => load() }' }]
      : [],
};

export default mergeConfig(
  vite,
  defineConfig({
    root: '.',
    optimizeDeps: { entries: ['src/renderer/index.html', 'src/renderer/drawing/frame.html'] }, // those of vite.config.ts lie elsewhere from here
    test: {
      setupFiles: 'tests/patience.ts',
      browser: { connectTimeout: 180_000 }, // with no page connected in time, all tests end
      projects: [
        { extends: true, test: { ...unit, name: 'unit', include: SHARING, isolate: false } },
        {
          extends: true,
          test: {
            ...unit,
            name: 'state',
            include: ['{src,platform,scripts}/**/*.test.ts', 'tests/gateway/**/*.test.ts'],
            exclude: SHARING,
          },
        },
        {
          extends: true,
          plugins: [withoutSourceMaps, withImportsInFrames],
          define: { __GITHUB_AVATARS__: '""' }, // nobody is asked for pictures of invented people
          test: {
            name: 'page',
            setupFiles: ['tests/patience.ts', 'tests/tidy-page.ts', 'src/renderer/gallery/publish-bridge.ts'],
            testTimeout: 120_000,
            hookTimeout: 120_000,
            expect: { poll: { timeout: 60_000 } },
            include: ['src/renderer/**/*.test.tsx'],
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              provider: playwright({ launchOptions: { executablePath: findBrowser() ?? undefined } }),
              instances: [{ browser: 'chromium' }],
            },
          },
        },
        {
          extends: true,
          test: {
            name: 'app',
            sequence: { groupOrder: 1 },
            environment: 'node',
            include: ['tests/{app,simulation,soak}/**/*.test.ts'],
            globalSetup: 'tests/app/build.ts',
            expect: { poll: { timeout: 60_000 } },
            testTimeout: 600_000, // each starts several programs, on a machine that may be busy
            hookTimeout: 600_000,
          },
        },
      ],
    },
  }),
);
