/*
 * Builds a benchmark module with the application's own configuration, serves the result from
 * memory to a headless browser and returns what its default export gives. The page has the
 * application's origin and security policies, so it runs under the same limits. Functions exposed
 * to the page let it start and end a trace and have letters typed, which a page can't do by
 * itself. The browser is closed even if the build's code throws in the page.
 */
import { extname, join } from 'node:path';
import { buildContentSecurityPolicy, buildDrawingPolicy } from '@vorn/main/security-policy';
import { UI_ORIGIN } from '@vorn/shared/local-images';
import { chromium } from 'playwright';
import { build } from 'vite';
import { findBrowser } from '../../platform/shell/src/find-browser.mjs';
import { recordWork, type Work } from './processor-time';
import { typeInto } from './type-letters';

const TYPES = new Map([
  ['.js', 'text/javascript'],
  ['.mjs', 'text/javascript'],
  ['.css', 'text/css'],
  ['.woff2', 'font/woff2'],
  ['.wasm', 'application/wasm'],
]);
const root = join(import.meta.dirname, '../../src/renderer');

/**
 * Builds a module like the application's page, and calls its default export in such a page. Argument and result are
 * passed as JSON. `frames` are the HTML files that the page shows in frames, in the folder of the page.
 */
export async function runInPage<Result>(entry: string, argument?: unknown, frames: string[] = []): Promise<Result> {
  process.env.NODE_ENV = 'production'; // the program that runs the benchmarks has set another value
  const input = [entry, ...frames.map((frame) => join(root, frame))];
  // The plug-in replaces the configured inputs with the benchmark's. The strict signature keeps
  // the default export that is called below, and the fixed name `run.js` lets the page import it.
  const built = await build({
    configFile: join(import.meta.dirname, '../../vite.config.ts'),
    root,
    logLevel: 'error',
    plugins: [{ name: 'entry', config: ({ build }) => void Object.assign(build?.rolldownOptions ?? {}, { input }) }],
    build: {
      write: false,
      target: 'esnext',
      rolldownOptions: {
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: ({ facadeModuleId }) => (facadeModuleId === entry ? 'run.js' : 'assets/[name].js') },
      },
    },
  });
  // Vite returns one result or a list of them, and `flat` treats both alike.
  const [bundle] = [built].flat();
  if (!bundle || !('output' in bundle)) throw new Error(`${entry} was not built.`);
  const files = new Map(
    bundle.output.map((file) => [`/${file.fileName}`, file.type === 'chunk' ? file.code : Buffer.from(file.source)]),
  );
  const run = bundle.output.find(({ fileName }) => fileName === 'run.js');
  const styles = run?.viteMetadata?.importedCss ?? []; // files that load later bring their own styles
  const document = [...styles].map((name) => `<link rel="stylesheet" href="${name}">`).join('');

  // The flags give the page `gc()` and exact instead of rounded heap sizes.
  const browser = await chromium.launch({
    executablePath: findBrowser() ?? undefined,
    args: ['--js-flags=--expose-gc', '--enable-precise-memory-info'],
  });
  try {
    const page = await browser.newPage({ permissions: ['local-network-access'] });
    // Names under `.invalid` never resolve, so these requests have to be answered here. A path
    // without a built file, such as `/`, gets an empty document with the styles.
    await page.context().route(/^https:..(ui\.vorn|drawing-[^/]+)\.invalid\//, (route) => {
      const { pathname, origin } = new URL(route.request().url());
      const policy =
        origin === UI_ORIGIN ? buildContentSecurityPolicy({ devOrigin: null }) : buildDrawingPolicy(UI_ORIGIN);
      return route.fulfill({
        contentType: TYPES.get(extname(pathname)) ?? 'text/html',
        headers: { 'content-security-policy': policy },
        body: files.get(pathname) ?? `<!doctype html>${document}`,
      });
    });
    // Holds the recording that runs. A page has to await `recordTasks` before it asks for a
    // result, and each result ends the recording.
    let endRecord: () => Promise<Work>;
    await page.exposeFunction('recordTasks', async () => {
      endRecord = await recordWork(browser, page);
    });
    await page.exposeFunction('longestTask', async () => {
      const { tasks, marks } = await endRecord();
      const [start = 0] = marks('watched');
      // A task that was under way at the mark counts whole: with the mark at 100, one from 90 to
      // 110 counts and one from 80 to 95 doesn't.
      return Math.max(...tasks.flatMap((task) => (task.end > start ? task.processorTime : [])));
    });
    await page.exposeFunction('frameTimes', async () => {
      const { tasks, marks } = await endRecord();
      const frames = marks('frame');
      // A task belongs to the span in which it ends. With marks at 100, 116 and 132, a task from
      // 115 to 120 adds to the second of the two times.
      return frames.slice(1).map((next, index) => {
        const own = tasks.filter(({ end }) => end > (frames[index] as number) && end <= next);
        return own.reduce((sum, { processorTime }) => sum + processorTime, 0);
      });
    });
    await page.exposeFunction('typeLetters', () => typeInto(browser, page));
    await page.goto(UI_ORIGIN);
    // Loads the module while requests are still answered; the import below then gets the same
    // module without a request.
    await page.evaluate('import("/run.js")');
    // Routing slows every request down, so it ends here, unless files load later.
    if (files.size === 1) await page.context().unrouteAll();
    // An absent argument becomes the word `undefined` in this text, so the function is called as
    // if without one.
    return await page.evaluate(`import("/run.js").then((run) => run.default(${JSON.stringify(argument)}))`);
  } finally {
    await browser.close();
  }
}
