import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join, resolve } from 'node:path';
import { build } from 'vite';
import { program } from '../../scripts/build.mjs';
import { packageApplication } from '../../scripts/packaging/application-folder.mjs';
import { type BenchRow, median } from './bench-row';
import { withTemporaryFolder } from './temporary-folder';

const RUNS = 9;
const BUILT = resolve(import.meta.dirname, '../../out');

/**
 * Compares the time from the start of the application to its first content with that of a window with one word, and the
 * installed application with the built one.
 */
export default async function startUp(): Promise<BenchRow[]> {
  await build(program('bench', { 'empty-window': join(import.meta.dirname, 'empty-window.main.ts') }));
  return withTemporaryFolder(async (folder): Promise<BenchRow[]> => {
    const { dir, identity } = await packageApplication(folder);
    const options = (name: string) => ['--headless', '--test-port', '--profile', join(folder, name)];
    const programs = {
      application: [process.execPath, join(BUILT, 'main/index.js'), ...options('application')],
      installed: [join(dir, identity.executableName), ...options('installed')],
      emptyWindow: [process.execPath, join(BUILT, 'bench/empty-window.js'), join(folder, 'empty')],
    };
    type Program = keyof typeof programs;
    const rounds: Record<Program, number>[] = [];
    for (let run = 0; run <= RUNS; run++) {
      const round = { application: 0, installed: 0, emptyWindow: 0 };
      const order = Object.keys(programs) as Program[];
      if (run % 2) order.reverse(); // a program that has just ended may still slow the next one down
      for (const name of order) round[name] = await timeToContent(programs[name]);
      rounds.push(round);
    }
    rounds.shift(); // in the first round, the browser still had to make its profiles
    const typical = (what: Program) => `${median(rounds.map((round) => round[what])).toFixed(0)} ms`;
    return [
      {
        name: 'start to first content, against an empty window',
        // Compares times of the same round, in which the machine was equally busy.
        ratio: median(rounds.map(({ application, emptyWindow }) => application / emptyWindow)),
        bound: 2,
        figures: { application: typical('application'), 'empty window': typical('emptyWindow') },
      },
      {
        name: 'start of the installed application, against the built one',
        ratio: median(rounds.map(({ installed, application }) => installed / application)),
        bound: 1.1,
        figures: { installed: typical('installed'), built: typical('application') },
      },
    ];
  });
}

/**
 * Returns the milliseconds until a program's window shows more than a plain colour. All programs write their first line
 * then.
 */
async function timeToContent([command = '', ...args]: string[]): Promise<number> {
  const start = performance.now();
  const child = spawn(command, args, { stdio: ['ignore', 'pipe', 'ignore'] });
  await once(child.stdout, 'data');
  const time = performance.now() - start;
  child.kill();
  await once(child, 'exit');
  return time;
}
