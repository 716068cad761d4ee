/*
 * Runs the soak from the command line: first people writing in the same places, then the simulated
 * day, unless `only` picks one. Both parts share the seed and return lists of problems, which are
 * joined, and a single problem is enough for exit code 1.
 */
import { parseArgs } from 'node:util';
import { liveThrough } from './day';
import { tellFromNow } from './time';
import { writeTogether } from './together';

const { values } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    threads: { type: 'string', default: '30' },
    seconds: { type: 'string', default: '120' },
    rounds: { type: 'string', default: '6' },
    /** "day" or "writing", instead of both. */
    only: { type: 'string' },
  },
});
const tell = tellFromNow(console.log);
const seed = Number(values.seed);
/**
 * Each part gets this whole span: the default of 120 gives 120,000 ms to both.
 */
const workMs = Number(values.seconds) * 1000;
const problems: string[] = [];
if (values.only !== 'day') problems.push(...(await writeTogether({ seed, workMs }, tell)));
if (values.only !== 'writing') {
  const { threads, rounds } = values;
  const plan = { seed, threads: Number(threads), busyThreads: 10, workMs, crashes: 2, rounds: Number(rounds) };
  problems.push(...(await liveThrough(plan, tell)));
}
tell(problems.length > 0 ? `${problems.length} problems` : 'All is as it should be.');
process.exitCode = problems.length > 0 ? 1 : 0;
