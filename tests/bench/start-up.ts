import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join, resolve } from 'node:path';
import { build } from 'vite';
import { program } from '../../scripts/build.mjs';
import { type BenchRow, median } from './bench-row';
import { withTemporaryFolder } from './temporary-folder';

const RUNS = 9;
const BUILT = resolve(import.meta.dirname, '../../out');

/** From the start of the built main process to the first paint of its page, against an empty window. */
export default async function startUp(): Promise<BenchRow[]> {
  await build(program('bench', { 'empty-window': join(import.meta.dirname, 'empty-window.main.ts') }));
  return withTemporaryFolder(async (folder) => {
    const pairs: { application: number; emptyWindow: number }[] = [];
    for (let run = 0; run <= RUNS; run++) {
      const profile = join(folder, 'application');
      pairs.push({
        application: await timeToPaint('main/index.js', '--headless', '--profile', profile, '--test-port'),
        emptyWindow: await timeToPaint('bench/empty-window.js', join(folder, 'empty')),
      });
    }
    pairs.shift(); // the browser made its profile
    const typical = (what: 'application' | 'emptyWindow') => median(pairs.map((pair) => pair[what]));
    return [
      {
        name: 'start to first paint, against an empty window',
        // Both of a pair had the same machine to themselves, or to share.
        ratio: median(pairs.map(({ application, emptyWindow }) => application / emptyWindow)),
        bound: 1.5,
        figures: {
          application: `${typical('application').toFixed(0)} ms`,
          'empty window': `${typical('emptyWindow').toFixed(0)} ms`,
        },
      },
    ];
  });
}

/** Both programs write their first line once their window has painted. */
async function timeToPaint(file: string, ...args: string[]): Promise<number> {
  const start = performance.now();
  const child = spawn(process.execPath, [join(BUILT, file), ...args], { stdio: ['ignore', 'pipe', 'ignore'] });
  await once(child.stdout, 'data');
  const time = performance.now() - start;
  child.kill();
  await once(child, 'exit');
  return time;
}
