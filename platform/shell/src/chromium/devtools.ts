import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';
import { Emitter } from '../emitter';

type Commands = ProtocolMapping.Commands;
type Events = { [E in keyof ProtocolMapping.Events]: (params: ProtocolMapping.Events[E][0]) => void };

interface Incoming {
  id?: number;
  sessionId?: string;
  method?: keyof Events;
  params?: never;
  result?: unknown;
  error?: { message: string; data?: string };
}

interface Call {
  method: string;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/** An error that the browser reports for a command, or that it is gone. */
export class DevToolsError extends Error {
  override name = 'DevToolsError';
}

/** Ignores that a page is gone, for commands that it may miss. A page can close, crash or reload at any moment. */
export function unlessGone(command: Promise<unknown>): void {
  command.catch((error) => {
    if (!(error instanceof DevToolsError)) throw error;
  });
}

/** The commands and events of one target, which is the browser itself or a page. */
export class DevToolsSession extends Emitter<Events> {
  constructor(
    private readonly connection: DevToolsConnection,
    private readonly id?: string,
  ) {
    super();
  }

  send<M extends keyof Commands>(method: M, ...params: Commands[M]['paramsType']): Promise<Commands[M]['returnType']> {
    return this.connection.call(method, params[0], this.id);
  }
}

/**
 * A connection to the browser by the DevTools protocol. Over a pair of pipes, it sends and receives JSON texts that end
 * with a zero byte.
 */
export class DevToolsConnection {
  readonly browser = new DevToolsSession(this);
  private readonly sessions = new Map<string, DevToolsSession>();
  private readonly calls = new Map<number, Call>();
  private lastCall = 0;
  private partial: Buffer[] = [];
  private closed = false;

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    input.on('data', (chunk: Buffer) => this.read(chunk));
    // The first of these events tells that the browser has ended.
    for (const stream of [input, output]) stream.on('error', () => this.close()).on('close', () => this.close());
  }

  /**
   * Returns a session of its own for a page. Call this as soon as the browser reports the session, since its events
   * follow at once.
   */
  session(id: string): DevToolsSession {
    const session = new DevToolsSession(this, id);
    this.sessions.set(id, session);
    return session;
  }

  endSession(id: string): void {
    this.sessions.delete(id);
  }

  call<R>(method: string, params: unknown, sessionId: string | undefined): Promise<R> {
    if (this.closed) return Promise.reject(gone(method));
    const id = ++this.lastCall;
    return new Promise<R>((resolve, reject) => {
      this.calls.set(id, { method, resolve: resolve as Call['resolve'], reject });
      this.output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  private read(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
      const text = Buffer.concat([...this.partial, chunk.subarray(start, end)]).toString();
      this.partial = [];
      start = end + 1;
      this.receive(JSON.parse(text));
    }
    if (start < chunk.length) this.partial.push(chunk.subarray(start));
  }

  private receive(message: Incoming): void {
    if (message.method) {
      const session = message.sessionId === undefined ? this.browser : this.sessions.get(message.sessionId);
      session?.emit(message.method, message.params as never);
      return;
    }
    const call = this.calls.get(message.id ?? 0);
    if (!call) return;
    this.calls.delete(message.id ?? 0);
    const { error, result } = message;
    if (error) call.reject(new DevToolsError(`${call.method}: ${error.message} ${error.data ?? ''}`));
    else call.resolve(result);
  }

  private close(): void {
    this.closed = true;
    for (const call of this.calls.values()) call.reject(gone(call.method));
    this.calls.clear();
  }
}

function gone(method: string): DevToolsError {
  return new DevToolsError(`${method}: the browser has ended.`);
}
