import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type BenchRow, median } from './bench-row';

const RUNS = 15;
/** Nobody notices it, and it keeps a command of a few milliseconds from being the measure. */
const ALLOWANCE_MS = 20;

interface Request {
  operation: string;
  version: number;
  workdir: string;
  input: object;
}

/** What this machine's toolbox takes for a request, as the main process asks it, against a command that does the same. */
export async function compareWithCommand(name: string, request: Request, command: string[]): Promise<BenchRow> {
  const { Invocation } = await import(pathToFileURL(join(import.meta.dirname, '../../out/toolbox/module.js')).href);
  const [program = '', ...args] = command;
  const toolbox: number[] = [];
  const system: number[] = [];
  for (let run = 0; run <= RUNS; run++) {
    const start = performance.now();
    const line: string = await new Invocation().run(JSON.stringify(request), () => {});
    const { result } = JSON.parse(line);
    const middle = performance.now();
    const { status } = spawnSync(program, args, { cwd: request.workdir, stdio: 'ignore' });
    const end = performance.now();
    if (!result || status !== 0) throw new Error(`${name}: ${result ? command.join(' ') : line} failed`);
    if (run === 0) continue; // the toolbox starts its thread, and the system reads the disk
    toolbox.push(middle - start);
    system.push(end - middle);
  }
  return {
    name: `${name}, less ${ALLOWANCE_MS} ms, against ${program}`,
    ratio: Math.max(median(toolbox) - ALLOWANCE_MS, 0) / median(system),
    bound: 1.5,
    figures: { toolbox: `${median(toolbox).toFixed(1)} ms`, [program]: `${median(system).toFixed(1)} ms` },
  };
}
