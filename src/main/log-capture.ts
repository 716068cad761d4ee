import { Console } from 'node:console';

/** The newest lines of a log, each with its time. */
export class LineBuffer {
  readonly #lines: string[] = [];

  constructor(private readonly max: number) {}

  push(line: string) {
    this.#lines.push(`${new Date().toISOString()} ${line}`);
    if (this.#lines.length > this.max) this.#lines.shift();
  }

  snapshot(): string {
    return this.#lines.join('\n');
  }
}

const MAX_LINES = 5000;

/** What this process has written to its console. */
export const mainBuffer = new LineBuffer(MAX_LINES);
export const toolboxBuffer = new LineBuffer(MAX_LINES);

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

export function formatArgs(values: unknown[]): string {
  return values.map(format).join(' ');
}

function format(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Error) return `${value.name}: ${value.message}\n${value.stack ?? ''}`;
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value); // a cycle, a big integer
  }
}
