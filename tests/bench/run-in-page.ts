import { buildContentSecurityPolicy } from '@vorn/main/security-policy';
import { chromium } from 'playwright';
import { build } from 'vite';
import { findBrowser } from '../../platform/shell/src/find-browser.mjs';
import { buildValues } from '../../scripts/build-values.mjs';

/** Builds a module as the application's page is built, and answers what its default export returns in such a page. */
export async function runInPage<Result>(entry: string): Promise<Result> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    define: buildValues(),
    build: { write: false, target: 'esnext', lib: { entry, formats: ['iife'], name: 'run' } },
  });
  const [bundle] = [built].flat();
  if (!bundle || !('output' in bundle)) throw new Error(`${entry} was not built.`);

  const browser = await chromium.launch({
    executablePath: findBrowser() ?? undefined,
    args: ['--js-flags=--expose-gc'],
  });
  try {
    const page = await browser.newPage();
    await page.route('**', (route) =>
      route.request().url().endsWith('/run.js')
        ? route.fulfill({ contentType: 'text/javascript', body: bundle.output[0].code })
        : route.fulfill({
            contentType: 'text/html',
            headers: { 'content-security-policy': buildContentSecurityPolicy({ devOrigin: null }) },
            body: '<script src="/run.js"></script>',
          }),
    );
    await page.goto('http://page.invalid/');
    return await page.evaluate('run()');
  } finally {
    await browser.close();
  }
}
