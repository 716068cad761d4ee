import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { type BenchRow, median } from './bench-row';
import { openEmptyWindow } from './empty-window';
import { withTemporaryFolder } from './temporary-folder';

const RUNS = 7;

/** From the start of the built main process to the first paint of its page, against an empty window. */
export default async function startUp(): Promise<BenchRow[]> {
  return withTemporaryFolder(async (folder) => {
    const application: number[] = [];
    const emptyWindow: number[] = [];
    for (let run = 0; run <= RUNS; run++) {
      const times = [await timeApplication(join(folder, 'application')), await timeEmptyWindow(join(folder, 'empty'))];
      if (run === 0) continue; // the browser makes its profile
      application.push(times[0] as number);
      emptyWindow.push(times[1] as number);
    }
    return [
      {
        name: 'start to first paint, against an empty window',
        ratio: median(application) / median(emptyWindow),
        bound: 1.5,
        figures: {
          application: `${median(application).toFixed(0)} ms`,
          'empty window': `${median(emptyWindow).toFixed(0)} ms`,
        },
      },
    ];
  });
}

async function timeApplication(profile: string): Promise<number> {
  const main = join(import.meta.dirname, '../../out/main/index.js');
  const start = performance.now();
  const child = spawn(process.execPath, [main, '--headless', '--profile', profile, '--test-port'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  await once(child.stdout, 'data'); // the first window has painted
  const time = performance.now() - start;
  child.kill();
  await once(child, 'exit');
  return time;
}

async function timeEmptyWindow(profile: string): Promise<number> {
  const start = performance.now();
  const shell = await openEmptyWindow(profile);
  const time = performance.now() - start;
  await shell.quit();
  return time;
}
