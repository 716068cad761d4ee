import { Console } from 'node:console';
import { formatArgs, LineBuffer } from '@vorn/shared/log-lines';

/** The latest console output of this process, for bug reports. */
export const mainBuffer = new LineBuffer();
export const toolboxBuffer = new LineBuffer();

/** Logs a line of the toolbox, whether it comes from the program or the module. */
export function recordToolboxLine(prefix: string, line: string) {
  toolboxBuffer.push(line);
  console.info(prefix, line);
}

/**
 * Makes the console write to standard error and to `mainBuffer`. Standard output is only for the endpoints that
 * `--test-port` prints.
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

  // The terminal may be gone, or the disk of a log file full. Logging that error on the console would fail again.
  for (const stream of [process.stdout, process.stderr]) {
    stream.on('error', (error) => mainBuffer.push(`[warn] output failed: ${error.message}`));
  }
}
