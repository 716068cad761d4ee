/*
 * Plays a range of seeds from the command line, prints the problems of those that failed, and ends
 * with a count and an exit code.
 */
import { parseArgs } from 'node:util';
import { playSeeds } from './play-seeds';

// `npm run simulation -- --seeds 5000 --from 1` plays 5000 seeds from 1 on. `--seed 17` plays a single one, and prints
// what happened.

const { values } = parseArgs({
  options: {
    seeds: { type: 'string', default: '200' },
    from: { type: 'string', default: '1' },
    seed: { type: 'string' },
  },
});
/**
 * `--seed` wins over both other options. `--seeds 3 --from 5` gives 5, 6, 7.
 */
const first = Number(values.seed ?? values.from);
const seeds = Array.from({ length: values.seed ? 1 : Number(values.seeds) }, (_, index) => first + index);

const start = performance.now();
let failed = 0;
await playSeeds(seeds, ({ seed, problems, journal }) => {
  if (values.seed) console.log(journal);
  if (problems.length === 0) return;
  failed++;
  console.log([`Seed ${seed}:`, ...problems].join('\n  '));
});
const seconds = ((performance.now() - start) / 1000).toFixed(1);
console.log(`${seeds.length - failed} of ${seeds.length} seeds ran clean, in ${seconds} s.`);
// Sets the code without calling `process.exit`, so pending output can still be written.
process.exitCode = failed > 0 ? 1 : 0;
