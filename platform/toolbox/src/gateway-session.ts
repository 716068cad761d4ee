import { hostname } from 'node:os';
import { WebSocket } from 'ws';
import { operationKeys, runOperation } from './engine';
import { parseMessage } from './message';

export interface SessionOptions {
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

export interface GatewaySession {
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
export function openSession({ url, token, silenceMs, answerMs, ...options }: SessionOptions): GatewaySession {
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
