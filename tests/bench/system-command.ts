import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { type BenchRow, least } from './bench-row';

/** Nobody notices it, and it keeps a command of a few milliseconds from being the measure. */
const ALLOWANCE_MS = 20;

interface Request {
  operation: string;
  version: number;
  workdir: string;
  input: object;
}

/** What this machine's toolbox takes for a request, as the main process asks it, against a command that does the same. */
export function compareWithCommand(name: string, request: Request, command: string[]): BenchRow {
  const script = join(import.meta.dirname, 'toolbox-and-command.mjs');
  const output = execFileSync(process.execPath, [script, JSON.stringify({ request, command })], { encoding: 'utf8' });
  const { toolbox, system }: Record<'toolbox' | 'system', number[]> = JSON.parse(output);
  const [program = ''] = command;
  return {
    name: `${name}, less ${ALLOWANCE_MS} ms, against ${program}`,
    ratio: Math.max(least(toolbox) - ALLOWANCE_MS, 0) / least(system),
    bound: 1.5,
    figures: { toolbox: `${least(toolbox).toFixed(1)} ms`, [program]: `${least(system).toFixed(1)} ms` },
  };
}
