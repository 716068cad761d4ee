import { hostname } from 'node:os';
import { WebSocket } from 'ws';
import { operationKeys, runOperation } from './engine';
import { parseMessage } from './message';

export type LinkEvent =
  | { type: 'state.connecting' | 'state.registered' }
  | { type: 'state.disconnected'; reason: string }
  | { type: 'state.parked'; cause: string };

interface LinkOptions extends Pick<SessionOptions, 'silenceMs' | 'answerMs' | 'log'> {
  firstRetryMs: number;
  report(event: LinkEvent): void;
}

/** How soon the program reconnects at first, and when it takes a silent connection for dead. */
export const LINK_TIMES = { firstRetryMs: 1000, silenceMs: 30_000, answerMs: 10_000 };
const LONGEST_RETRY_MS = 30_000;
/** Codes that refuse the token. Only a new token or a kick leads to another attempt. */
const REFUSALS = new Set([4001, 4003]);

/** Keeps this machine connected to the gateway. Reconnects after increasing delays, but not while parked. */
export class GatewayLink {
  #phase: 'apart' | 'registered' | 'parked' = 'apart';
  #target: { url: string; token: string } | null = null;
  #session: GatewaySession | null = null;
  #retry: ReturnType<typeof setTimeout> | undefined;
  #retryMs: number;

  constructor(private readonly options: LinkOptions) {
    this.#retryMs = options.firstRetryMs;
  }

  /** Sets the address and the token, and connects. While parked, it only remembers them. */
  configure(url: string, token: string): void {
    this.#target = { url, token };
    if (this.#phase !== 'parked') this.#connect();
  }

  /** Checks the connection or connects again, even if parked. Called when the machine wakes up or finds a network. */
  kick(): void {
    if (this.#phase === 'registered') {
      this.#session?.check();
    } else {
      this.#retryMs = this.options.firstRetryMs;
      this.#connect();
    }
  }

  /** Closes the connection and keeps it closed until the next kick. */
  park(cause: string): void {
    this.close();
    this.#phase = 'parked';
    this.options.report({ type: 'state.parked', cause });
  }

  close(): void {
    clearTimeout(this.#retry);
    this.#session?.close();
    this.#session = null;
    this.#phase = 'apart';
  }

  #connect(): void {
    this.close();
    if (!this.#target) return;
    this.options.report({ type: 'state.connecting' });
    try {
      this.#session = openSession({
        ...this.#target,
        ...this.options,
        onRegistered: () => {
          this.#phase = 'registered';
          this.#retryMs = this.options.firstRetryMs;
          this.options.report({ type: 'state.registered' });
        },
        onLost: (code, reason) => this.#lost(code, reason),
      });
    } catch (error) {
      this.#lost(0, String(error)); // an invalid address or token
    }
  }

  #lost(code: number, reason: string): void {
    this.#phase = 'apart';
    this.options.report({ type: 'state.disconnected', reason });
    if (REFUSALS.has(code)) {
      this.options.report({ type: 'state.parked', cause: 'unauthorized' });
      return;
    }
    const pause = this.#retryMs * (0.5 + Math.random()); // random, so that clients don't all return at once
    this.#retryMs = Math.min(this.#retryMs * 2, LONGEST_RETRY_MS);
    this.#retry = setTimeout(() => this.#connect(), pause);
  }
}

interface SessionOptions {
  url: string;
  token: string;
  /** After a silence of `silenceMs`, the gateway must answer a ping within `answerMs`. */
  silenceMs: number;
  answerMs: number;
  onRegistered(): void;
  /** Called when the connection is lost, but not after `close`. */
  onLost(code: number, reason: string): void;
  log(line: string): void;
}

interface GatewaySession {
  /** Pings the gateway, and ends the connection if no answer comes in time. */
  check(): void;
  close(): void;
}

type Frame =
  | { type: 'registered' }
  | { type: 'ping'; request_id: string }
  | { type: 'operation.run'; request_id: string; operation: string; version: number; workdir: string; input: unknown }
  | { type: 'operation.cancel'; request_id: string };

const HANDSHAKE_MS = 15_000;

/**
 * Opens a connection to the gateway, announces this machine and carries out requests. A connection that died while the
 * machine slept or changed networks still looks open, so a ping follows after some silence.
 */
function openSession({ url, token, silenceMs, answerMs, ...options }: SessionOptions): GatewaySession {
  const socket = new WebSocket(url, ['bearer', token], { handshakeTimeout: HANDSHAKE_MS });
  const gatewayUrl = url.replace(/^ws/, 'http').replace(/\/ws\/tools$/, '');
  const running = new Map<string, AbortController>();
  let watch: ReturnType<typeof setTimeout> | undefined;
  let failure = '';
  let closed = false;

  /** Sends a frame. `onGone` is called when it was sent, or if that isn't possible. */
  const send = (frame: object, onGone = () => {}) => {
    if (socket.readyState === WebSocket.OPEN) socket.send(JSON.stringify(frame), () => onGone());
    else onGone();
  };
  const check = () => {
    if (socket.readyState !== WebSocket.OPEN) return;
    socket.ping();
    clearTimeout(watch);
    watch = setTimeout(() => socket.terminate(), answerMs);
  };
  const heard = () => {
    clearTimeout(watch);
    if (!closed) watch = setTimeout(check, silenceMs);
  };
  const stop = () => {
    clearTimeout(watch);
    for (const abort of running.values()) abort.abort(); // nobody is left to receive the answers
  };

  const run = async ({ request_id, ...request }: Extract<Frame, { type: 'operation.run' }>) => {
    const abort = new AbortController();
    running.set(request_id, abort);
    const outcome = await runOperation(request, {
      signal: abort.signal,
      gatewayUrl,
      output: (channel, output) =>
        new Promise((resolve) => send({ type: 'operation.output', request_id, channel, output }, resolve)),
    });
    running.delete(request_id);
    send({ type: 'operation.done', request_id, ...outcome });
  };

  const receive = (frame: Frame | null) => {
    if (frame?.type === 'registered') options.onRegistered();
    else if (frame?.type === 'ping') send({ type: 'pong', request_id: frame.request_id });
    else if (frame?.type === 'operation.run') void run(frame);
    else if (frame?.type === 'operation.cancel') running.get(frame.request_id)?.abort();
    else options.log(`unknown gateway frame type=${(frame as { type: string } | null)?.type}`);
  };

  for (const sign of ['open', 'message', 'ping', 'pong']) socket.on(sign, heard);
  socket.on('open', () => {
    const machine = { name: hostname(), platform: process.platform, version: __VORN_CLIENT_VERSION__ };
    send({ type: 'hello', ...machine, operations: operationKeys });
  });
  socket.on('message', (data) => {
    if (!closed) receive(parseMessage<Frame>(data.toString())); // frames may still arrive while the connection closes
  });
  socket.on('error', (error) => {
    failure = error.message;
  });
  socket.on('close', (code, reason) => {
    stop();
    if (!closed) options.onLost(code, failure || `closed with code ${code} ${reason}`.trimEnd());
  });

  return {
    check,
    close() {
      closed = true;
      stop();
      socket.close();
    },
  };
}
