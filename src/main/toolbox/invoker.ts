import { createRequire } from 'node:module';
import { pathToFileURL } from 'node:url';
import type { Clock } from '@vorn/gateway-api/clock';
import type { ToolboxInvokeOutcome, ToolboxInvokeRequest } from '@vorn/shared/bridge';
import { messageOf } from '@vorn/shell/message-of';

/** The operations that pages may run without the gateway. All of them only read. */
export const LOCAL_OPERATIONS: ReadonlySet<string> = new Set([
  'fs.list:2',
  'fs.search:1',
  'fs.read:3',
  'fs.stat:3',
  'git.state:1',
  'git.working_tree:1',
  'git.log_page:2',
  'git.diff:1',
  'git.commit_info:1',
  'git.show_file:1',
]);

const INVOKE_TIMEOUT_MS = 30_000;
/** How long a cancelled invocation may take to answer. */
const CANCEL_GRACE_MS = 5_000;

/** A single run of an operation. */
interface ToolboxInvocation {
  /** Resolves to the last line. All other lines go to `onOutputLine` before. */
  run(requestLine: string, onOutputLine: (line: string) => void): Promise<string>;
  /** Asks the operation to stop. `run` settles in any case. */
  cancel(): void;
}

export interface ToolboxNativeModule {
  initLogging(onLine: (line: string) => void): void;
  Invocation: new () => ToolboxInvocation;
}

/** Loads a native module, or our own, which is a script. */
export async function loadToolboxModule(path: string): Promise<ToolboxNativeModule> {
  return path.endsWith('.node') ? createRequire(path)(path) : import(/* @vite-ignore */ pathToFileURL(path).href);
}

export interface ToolboxInvokerOptions {
  clock: Clock;
  loadModule(): Promise<ToolboxNativeModule>;
  onLog(line: string): void;
}

/** Returns null for a malformed request. */
export function parseInvokeRequest(raw: unknown): ToolboxInvokeRequest | null {
  if (typeof raw !== 'object' || raw === null) return null;
  const { id, operation, version, workdir, input } = raw as Record<string, unknown>;
  if (id !== undefined && typeof id !== 'string') return null;
  if (typeof operation !== 'string' || operation === '') return null;
  if (typeof workdir !== 'string' || workdir === '') return null;
  if (typeof version !== 'number' || !Number.isInteger(version)) return null;
  return { id, operation, version, workdir, input };
}

/** Runs operations inside this process, for pages that read from this machine without the gateway. */
export class ToolboxInvoker {
  readonly #options: ToolboxInvokerOptions;
  #module: Promise<ToolboxNativeModule> | null = null;
  #inflight = new Map<string, { label: string; cancel(): void }>();

  constructor(options: ToolboxInvokerOptions) {
    this.#options = options;
  }

  /** Never rejects. An error is one of the possible outcomes. */
  async invoke(raw: unknown): Promise<ToolboxInvokeOutcome> {
    const request = parseInvokeRequest(raw);
    if (!request) return failure('bad_request', 'malformed invoke request');
    const label = `${request.operation} v${request.version}`;
    if (!LOCAL_OPERATIONS.has(`${request.operation}:${request.version}`)) {
      return failure('not_allowed', `${label} is not allowlisted for the local transport`);
    }
    let requestLine: string;
    try {
      const { id, operation, version, workdir, input } = request;
      requestLine = JSON.stringify({ id, operation, version, workdir, input: input ?? {} });
    } catch (error) {
      return failure('bad_request', `request is not JSON-serializable: ${messageOf(error)}`);
    }
    let module: ToolboxNativeModule;
    try {
      module = await this.#loadModule();
    } catch (error) {
      this.#options.onLog(`invoke ${label}: module load failed: ${messageOf(error)}`);
      return failure('load_failed', `cannot load the toolbox module: ${messageOf(error)}`);
    }
    const outcome = await this.#drive(new module.Invocation(), label, request.id, requestLine);
    this.#options.onLog(`invoke ${label}: ${summarize(outcome)}`);
    return outcome;
  }

  cancel(id: string) {
    const invocation = this.#inflight.get(id);
    if (!invocation) return;
    this.#options.onLog(`invoke ${invocation.label}: cancel requested by the caller`);
    invocation.cancel();
  }

  /** Loads the module once for all requests. After a failure, the next request tries again. */
  #loadModule() {
    const load = async () => {
      const module = await this.#options.loadModule();
      module.initLogging(this.#options.onLog);
      return module;
    };
    this.#module ??= load().catch((error) => {
      this.#module = null;
      throw error;
    });
    return this.#module;
  }

  #drive(invocation: ToolboxInvocation, label: string, id: string | undefined, requestLine: string) {
    const { clock, onLog } = this.#options;
    const running = { label, cancel: () => invocation.cancel() };
    if (id !== undefined) this.#inflight.set(id, running);

    return new Promise<ToolboxInvokeOutcome>((resolve) => {
      let state: 'running' | 'cancelled' | 'settled' = 'running';
      let stopTimer = clock.after(INVOKE_TIMEOUT_MS, () => {
        state = 'cancelled';
        onLog(`invoke ${label}: timeout after ${INVOKE_TIMEOUT_MS}ms, cancelling`);
        stopTimer = clock.after(CANCEL_GRACE_MS, () => {
          settle(failure('timeout', `no terminal frame within ${INVOKE_TIMEOUT_MS + CANCEL_GRACE_MS}ms of dispatch`));
        });
        invocation.cancel();
      });
      const settle = (outcome: ToolboxInvokeOutcome) => {
        state = 'settled';
        stopTimer();
        if (id !== undefined && this.#inflight.get(id) === running) this.#inflight.delete(id);
        resolve(outcome);
      };
      const onOutputLine = (line: string) => {
        if (state !== 'settled') this.#logUnexpectedOutput(label, line);
      };
      const run = async () => invocation.run(requestLine, onOutputLine);
      run().then(
        (line) => {
          if (state === 'settled') onLog(`invoke ${label}: terminal frame after the timeout report`);
          else settle(parseTerminal(line));
        },
        (error) => {
          if (state === 'settled') onLog(`invoke ${label}: rejected after the timeout report: ${messageOf(error)}`);
          else settle(failure(state === 'cancelled' ? 'timeout' : 'no_terminal', messageOf(error)));
        },
      );
    });
  }

  /** Logs lines that don't belong to the protocol. An operation's own output is dropped: its result says everything. */
  #logUnexpectedOutput(label: string, line: string) {
    const frame = parseFrame(line);
    if (!frame) this.#options.onLog(`invoke ${label}: non-frame output line: ${line}`);
    else if (frame.type !== 'operation.output') {
      this.#options.onLog(`invoke ${label}: unknown frame type=${frame.type}`);
    }
  }
}

function parseTerminal(line: string): ToolboxInvokeOutcome {
  const frame = parseFrame(line);
  if (!frame) return failure('no_terminal', `unparseable terminal frame: ${line}`);
  if (!('error' in frame)) return { kind: 'result', result: frame.result };
  const { code, message } = (frame.error ?? {}) as { code?: unknown; message?: unknown };
  return {
    kind: 'error',
    code: typeof code === 'string' ? code : 'internal_error',
    message: typeof message === 'string' ? message : '',
  };
}

function parseFrame(line: string): Record<string, unknown> | null {
  try {
    const frame = JSON.parse(line);
    return typeof frame === 'object' ? frame : null;
  } catch {
    return null;
  }
}

function summarize(outcome: ToolboxInvokeOutcome) {
  switch (outcome.kind) {
    case 'result':
      return `result variant=${(outcome.result as { variant?: unknown } | null | undefined)?.variant}`;
    case 'error':
      return `error code=${outcome.code}`;
    case 'failure':
      return `failure reason=${outcome.reason}: ${outcome.message}`;
  }
}

function failure(reason: Extract<ToolboxInvokeOutcome, { kind: 'failure' }>['reason'], message: string) {
  return { kind: 'failure', reason, message } as const;
}
