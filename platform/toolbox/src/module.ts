import { SHARE_ENV, Worker } from 'node:worker_threads';
import type { FromWorker, ToWorker } from './worker';

// The operations run in a worker. Large folders and files would block the thread of the application, which therefore
// only passes lines on.

interface Waiting {
  onOutputLine(line: string): void;
  resolve(terminalLine: string): void;
  reject(error: Error): void;
}

const waiting = new Map<number, Waiting>();
let lastId = 0;
let worker: Worker | null = null;
let log: (line: string) => void = () => {};

/** Sets the function that gets the module's log lines. */
export function initLogging(callback: (line: string) => void): void {
  log = callback;
}

/** A single request. `run` always settles once with the answer, even after `cancel`. */
export class Invocation {
  readonly #id = ++lastId;

  run(requestLine: string, onOutputLine: (line: string) => void): Promise<string> {
    return new Promise((resolve, reject) => {
      const request = JSON.parse(requestLine);
      waiting.set(this.#id, { onOutputLine, resolve, reject });
      tell({ id: this.#id, request });
    });
  }

  cancel(): void {
    if (waiting.has(this.#id)) tell({ id: this.#id, cancel: true });
  }
}

function tell(message: ToWorker): void {
  worker ??= startWorker();
  worker.ref(); // keeps the application running while a request is open, but not for an idle worker
  worker.postMessage(message);
}

function startWorker(): Worker {
  const started = new Worker(new URL('./worker.js', import.meta.url), { env: SHARE_ENV });
  started.on('message', ({ id, output, terminal }: FromWorker) => {
    const invocation = waiting.get(id);
    if (output !== undefined) invocation?.onOutputLine(output);
    if (terminal === undefined) return;
    waiting.delete(id);
    if (waiting.size === 0) started.unref();
    invocation?.resolve(terminal);
  });
  started.on('error', (error) => log(`the toolbox's worker failed: ${error.message}`));
  started.on('exit', (code) => {
    worker = null; // the next request starts a new one
    for (const { reject } of waiting.values()) reject(new Error(`the toolbox's worker ended with code ${code}`));
    waiting.clear();
  });
  return started;
}
