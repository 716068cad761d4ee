import { Console } from 'node:console';
import { formatArgs, LineBuffer } from '@vorn/shared/log-lines';

/** What this process has written to its console. */
export const mainBuffer = new LineBuffer();
export const toolboxBuffer = new LineBuffer();

/** Logs what the toolbox says, the program or the module. */
export function logToolbox(prefix: string, line: string) {
  toolboxBuffer.push(line);
  console.info(prefix, line);
}

/**
 * From here on the console writes to standard error and into `mainBuffer`. Standard output belongs to what
 * `--test-port` announces.
 */
export function installMainLogCapture() {
  const output = new Console(process.stderr);
  for (const level of ['log', 'info', 'warn', 'error'] as const) {
    const write = output[level].bind(output);
    output[level] = (...values: unknown[]) => {
      mainBuffer.push(`[${level}] ${formatArgs(values)}`);
      write(...values);
    };
  }
  globalThis.console = output;

  // The terminal or program that started the application may be gone, or the disk under a log file full. Telling of it
  // on the console would only fail again.
  for (const stream of [process.stdout, process.stderr]) {
    stream.on('error', (error) => mainBuffer.push(`[warn] output failed: ${error.message}`));
  }
}
