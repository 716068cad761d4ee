import { type ChildProcessWithoutNullStreams, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

const TOOLBOX_VERSION_TIMEOUT_MS = 5_000;

export interface ToolboxProgram {
  command: string;
  args: string[];
}

/** The program beside the application, run by the Node.js that runs the application, unless the user names another. */
export function findToolboxProgram(toolboxDir: string, env: NodeJS.ProcessEnv): ToolboxProgram {
  if (env.VORN_TOOLBOX_BIN) return { command: env.VORN_TOOLBOX_BIN, args: [] };
  return { command: process.execPath, args: [join(toolboxDir, 'index.js')] };
}

/** Fails when the program cannot be started. */
export async function spawnToolbox({ command, args }: ToolboxProgram): Promise<ChildProcessWithoutNullStreams> {
  console.info(`[toolbox] spawning: ${[command, ...args].join(' ')} --supervised`);
  const child = spawn(command, [...args, '--supervised'], { stdio: 'pipe', windowsHide: true });
  await once(child, 'spawn');
  return child;
}

/** Asks the program itself; a version that it told once is kept, a failure is asked again. */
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
