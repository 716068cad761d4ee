import { spawnSync } from 'node:child_process';

/** Runs a tool and returns its output. `input` is the text for its standard input. Throws if the tool fails. */
export function runOrThrow(program, args, input = '') {
  const { error, status, stdout, stderr } = spawnSync(program, args, { encoding: 'utf8', input, maxBuffer: Infinity });
  if (error) throw new Error(`spawn ${program}: ${error.message}`);
  if (status !== 0) throw new Error(`${program} failed (exit ${status}):\n${stderr.trim()}`);
  return stdout;
}
