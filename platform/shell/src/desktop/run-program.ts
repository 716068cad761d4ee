import { spawn } from 'node:child_process';

export interface ProgramResult {
  code: number | null;
  output: string;
}

/**
 * Runs a program without a shell and resolves when it ends. It is killed if this process ends first. Rejects if it
 * can't be started.
 */
export function runProgram(program: string, args: string[], env: NodeJS.ProcessEnv = {}): Promise<ProgramResult> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, {
      stdio: ['ignore', 'pipe', 'ignore'],
      env: { ...process.env, ...env },
      windowsHide: true,
    });
    const end = () => child.kill();
    process.once('exit', end);
    let output = '';
    child.stdout.setEncoding('utf8').on('data', (piece) => {
      output += piece;
    });
    child.on('error', reject);
    child.on('close', (code) => {
      process.off('exit', end);
      resolve({ code, output });
    });
  });
}
