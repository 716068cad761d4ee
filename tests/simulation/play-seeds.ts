/*
 * Bundles the worker and window code into a temporary folder, then plays seeds in several worker
 * threads at once. Outcomes are reported in the order in which they finish, not in the order of
 * the seeds.
 */
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { build } from 'vite';
import { program } from '../../scripts/build.mjs';
import type { Outcome } from './play';

/** Plays all seeds, on all processors. */
export async function playSeeds(seeds: readonly number[], onOutcome: (outcome: Outcome) => void) {
  const folder = await mkdtemp(join(tmpdir(), 'vorn-simulation-'));
  try {
    await bundle(folder);
    // One iterator shared by all workers, so each seed is handed out once. With seeds 1, 2, 3 and
    // two workers, whichever is done first takes 3.
    const waiting = seeds.values();
    const workers = Array.from({ length: Math.min(availableParallelism(), seeds.length) }, async () => {
      const worker = new Worker(join(folder, 'worker.js'), { execArgv: ['--enable-source-maps'] });
      for (const seed of waiting) {
        worker.postMessage(seed);
        // Rejects if the worker emits an error, which makes `playSeeds` fail too.
        const [outcome] = await once(worker, 'message');
        onOutcome(outcome);
      }
      await worker.terminate();
    });
    await Promise.all(workers);
  } finally {
    await rm(folder, { recursive: true });
  }
}

async function bundle(folder: string) {
  const config = program('simulation', {
    worker: 'tests/simulation/worker.ts',
    window: 'tests/simulation/window.ts',
  });
  await build({ ...config, build: { ...config.build, outDir: folder } });
}
