import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { type BenchRow, least } from './bench-row';

/**
 * Subtracted from the toolbox's time. Nobody notices so little, and commands of a few milliseconds would be too strict
 * a measure.
 */
const ALLOWANCE_MS = 20;

interface Request {
  operation: string;
  version: number;
  workdir: string;
  input: object;
}

/**
 * Compares the time that this machine's toolbox takes for a request of the main process with a command that does the
 * same.
 */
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
