/*
 * Opens an empty window, gives its main process three handlers, and times requests to them from
 * inside the page, which Playwright reaches over the window's test port. The handlers must be
 * registered before the first request. Each kind of request becomes one row, with its shortest
 * time set against a fixed limit.
 */
import { chromium } from 'playwright';
import { type BenchRow, least, median } from './bench-row';
import { openEmptyWindow } from './empty-window';
import { withTemporaryFolder } from './temporary-folder';

const BYTES = 8 * 1024 * 1024;

interface Port {
  request(channel: string, ...args: unknown[]): Promise<unknown>;
}

/** Compares how long a page waits for the main process with what a person doesn't notice. */
export default async function bridge(): Promise<BenchRow[]> {
  return withTemporaryFolder(async (folder) => {
    const shell = await openEmptyWindow(folder);
    shell.handle('echo', (_window, value) => value);
    shell.handle('take', (_window, bytes) => (bytes as Uint8Array).length);
    shell.handle('give', () => new Uint8Array(BYTES));
    const browser = await chromium.connectOverCDP(shell.testEndpoint ?? '');
    try {
      const page = browser.contexts()[0]?.pages()[0];
      if (!page) throw new Error('There is no window.');
      // Playwright sends the inner function to the page as source, so it can't see variables of
      // this file. Whatever it needs has to come in through the array of arguments.
      const measure = (channel: string, size: number, runs: number) =>
        page.evaluate(
          async ([channel, size, runs]) => {
            const { port } = globalThis as unknown as { port: Port };
            const bytes = new Uint8Array(size);
            const times: number[] = [];
            for (let run = 0; run < runs; run++) {
              const start = performance.now();
              // With size 0 the number of the run is sent instead of bytes, so only the reply of
              // 'give' is large.
              await port.request(channel, size ? bytes : run);
              times.push(performance.now() - start);
            }
            return times;
          },
          [channel, size, runs] as const,
        );
      const toRow = (name: string, times: number[], limitMs: number): BenchRow => ({
        name: `${name}, against ${limitMs} ms`,
        ratio: least(times) / limitMs,
        bound: 1,
        figures: { time: `${least(times).toFixed(1)} ms` },
      });
      const roundTrips: number[] = [];
      // Each group gives the median of its 50 trips, and toRow takes the least of the ten medians,
      // so one lucky trip doesn't decide the figure.
      for (let group = 0; group < 10; group++) roundTrips.push(median(await measure('echo', 0, 50)));
      return [
        toRow('a round trip over the bridge', roundTrips, 2),
        toRow('8 MB to the main process', await measure('take', BYTES, 9), 300),
        toRow('8 MB to the page', await measure('give', 0, 9), 300),
      ];
    } finally {
      await browser.close();
      await shell.quit();
    }
  });
}
