import { parseArgs } from 'node:util';
import { liveThrough } from './day';

const { values } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    threads: { type: 'string', default: '30' },
    seconds: { type: 'string', default: '120' },
    rounds: { type: 'string', default: '6' },
  },
});
const start = Date.now();
const tell = (text: string) => console.log(`${((Date.now() - start) / 1000).toFixed(1).padStart(6)}  ${text}`);
const plan = {
  seed: Number(values.seed),
  threads: Number(values.threads),
  busyThreads: 10,
  workMs: Number(values.seconds) * 1000,
  crashes: 2,
  rounds: Number(values.rounds),
};
const problems = await liveThrough(plan, tell);
tell(problems.length > 0 ? `${problems.length} problems` : 'All is as it should be.');
process.exitCode = problems.length > 0 ? 1 : 0;
