import { buildContentSecurityPolicy } from '@vorn/main/security-policy';
import { UI_ORIGIN } from '@vorn/shared/local-images';
import { chromium } from 'playwright';
import { build } from 'vite';
import { findBrowser } from '../../platform/shell/src/find-browser.mjs';
import { buildValues } from '../../scripts/build-values.mjs';

/**
 * Builds a module as the application's page is built, and calls its default export in such a page. The argument and the
 * answer travel as JSON.
 */
export async function runInPage<Result>(entry: string, argument?: unknown): Promise<Result> {
  process.env.NODE_ENV = 'production'; // what runs this has set another
  const built = await build({
    configFile: false,
    logLevel: 'error',
    define: { ...buildValues(), 'process.env.NODE_ENV': '"production"' },
    build: { write: false, target: 'esnext', lib: { entry, formats: ['iife'], name: 'run' } },
  });
  const [bundle] = [built].flat();
  if (!bundle || !('output' in bundle)) throw new Error(`${entry} was not built.`);

  const browser = await chromium.launch({
    executablePath: findBrowser() ?? undefined,
    args: ['--js-flags=--expose-gc', '--enable-precise-memory-info'],
  });
  try {
    const page = await browser.newPage({ permissions: ['local-network-access'] });
    await page.route(`${UI_ORIGIN}/**`, (route) =>
      route.request().url().endsWith('/run.js')
        ? route.fulfill({ contentType: 'text/javascript', body: bundle.output[0].code })
        : route.fulfill({
            contentType: 'text/html',
            headers: { 'content-security-policy': buildContentSecurityPolicy({ devOrigin: null }) },
            body: '<script src="/run.js"></script>',
          }),
    );
    await page.goto(UI_ORIGIN);
    await page.unrouteAll(); // while anything is routed, every request makes a detour
    return await page.evaluate(`run(${JSON.stringify(argument)})`);
  } finally {
    await browser.close();
  }
}
