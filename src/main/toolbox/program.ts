import { type ChildProcessWithoutNullStreams, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

const TOOLBOX_VERSION_TIMEOUT_MS = 5_000;

export interface ToolboxProgram {
  command: string;
  args: string[];
}

/** Returns the program that comes with the application, or the one that `VORN_TOOLBOX_BIN` names. */
export function findToolboxProgram(toolboxDir: string, env: NodeJS.ProcessEnv): ToolboxProgram {
  if (env.VORN_TOOLBOX_BIN) return { command: env.VORN_TOOLBOX_BIN, args: [] };
  return { command: process.execPath, args: [join(toolboxDir, 'index.js')] };
}

/** Starts the program. Rejects if it can't be started. */
export async function spawnToolbox({ command, args }: ToolboxProgram): Promise<ChildProcessWithoutNullStreams> {
  console.info(`[toolbox] spawning: ${[command, ...args].join(' ')} --supervised`);
  const child = spawn(command, [...args, '--supervised'], { stdio: 'pipe', windowsHide: true });
  await once(child, 'spawn');
  return child;
}

/** Returns a function that asks the program for its version. The answer is remembered, but a failure isn't. */
export function createVersionProbe({ command, args }: ToolboxProgram, timeoutMs = TOOLBOX_VERSION_TIMEOUT_MS) {
  let probe: Promise<string | null> | null = null;
  return async () => {
    probe ??= new Promise((resolve) => {
      const options = { timeout: timeoutMs, killSignal: 'SIGKILL', windowsHide: true } as const;
      execFile(command, [...args, '--version'], options, (error, stdout) =>
        resolve(error ? null : stdout.trim() || null),
      );
    });
    const version = await probe;
    if (version === null) probe = null;
    return version;
  };
}
