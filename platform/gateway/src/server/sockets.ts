/*
 * Turns upgrade requests into WebSockets and hands each one to the handler of its path. A request
 * passes the check for strangers, the lookup of its route and a possible fault before it is
 * upgraded; its token is looked up last, on the finished socket. A socket stays in the map of open
 * ones until it closes, so that later faults, revoked tokens and the shutdown can reach it.
 */
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { Clock } from './clock';
import type { Fault, Faults } from './faults';
import { GatewayError } from './gateway-error';
import { refuseStrangers } from './local-only';
import { type ParamNames, Routes } from './routes';
import type { Caller, SignIns } from './sign-ins';
import { closeCodes, Socket } from './socket';

type Handler = (socket: Socket, caller: Caller, params: Record<string, string>) => void;

export class Sockets {
  readonly #closing = new AbortController();
  readonly #routes = new Routes<Handler>();
  readonly #server = new WebSocketServer({
    noServer: true,
    // Browsers give up a connection if they offered subprotocols and none was chosen. Naming only
    // "bearer" keeps the token out of the answer.
    handleProtocols: (offered) => offered.has('bearer') && 'bearer',
  });
  readonly #open = new Map<Socket, { target: string; token: string }>();

  constructor(
    private readonly signIns: SignIns,
    private readonly faults: Faults,
    private readonly clock: Clock,
    private readonly pingIntervalMs: number,
  ) {}

  /** Adds a path for sockets of signed-in users: `on('/ws/tasks/{id}', (socket, { userId }, { id }) => …)`. */
  on<Pattern extends string>(
    pattern: Pattern,
    handler: (socket: Socket, caller: Caller, params: Record<ParamNames<Pattern>, string>) => void,
  ) {
    this.#routes.add(`GET ${pattern}?client_version`, handler as Handler);
  }

  async handle(message: IncomingMessage, connection: Duplex, head: Buffer) {
    connection.on('error', () => connection.destroy());
    const target = `GET ${message.url}`;
    try {
      refuseStrangers(message.headers);
      const { handler, params } = this.#routes.find('GET', message.url ?? '');
      const fault = this.faults.take(target);
      if (fault) await this.clock.wait(fault.delayMs, this.#closing.signal);
      if (fault?.status) throw new GatewayError(fault.status, fault.code, 'This socket was set to fail.');
      this.#server.handleUpgrade(message, connection, head, (ws) => {
        const socket = new Socket(ws, this.clock, this.pingIntervalMs);
        const token = tokenOf(message);
        this.#open.set(socket, { target, token });
        socket.onClose(() => this.#open.delete(socket));
        // The delay was already spent before the upgrade, so the frames don't get it again. This
        // has to come before the handler: with `dropFrames: 1`, the first frame is the one to be
        // lost.
        if (fault) socket.suffer({ ...fault, delayMs: 0 });
        // A missing sign-in is told by a close code after the upgrade, because scripts in browsers
        // can't read the status of a refused handshake.
        const caller = this.signIns.find(token);
        if (caller) handler(socket, caller, params);
        else signOut(socket);
      });
    } catch (error) {
      if (this.#closing.signal.aborted) return connection.destroy();
      if (!(error instanceof GatewayError)) console.error(`A socket for ${message.url} failed:`, error);
      const status = error instanceof GatewayError ? error.status : 500;
      connection.end(`HTTP/1.1 ${status} Refused\r\nconnection: close\r\n\r\n`);
    }
  }

  recover() {
    for (const socket of this.#open.keys()) socket.suffer({});
  }

  /** Applies a new fault to open sockets that match. Its remaining `times` are for later ones. */
  suffer(fault: Fault) {
    // A status can only be given to a handshake, and these sockets have theirs behind them.
    if (fault.status !== null) return;
    for (const [socket, { target }] of this.#open) {
      if (fault.times <= 0) return;
      if (!fault.match.test(target)) continue;
      // Counts down on the fault itself: with `times: 2` and one open socket that matches, one use
      // is left for the next connection.
      fault.times--;
      socket.suffer(fault);
    }
  }

  /** Closes the sockets whose tokens were revoked. */
  closeRevoked() {
    for (const [socket, { token }] of this.#open) if (!this.signIns.find(token)) signOut(socket);
  }

  /** Closes all sockets. Resolves when all listeners have been told. */
  async close() {
    this.#closing.abort();
    const sockets = [...this.#open.keys()];
    // Listeners run in the order in which they were added, so each promise resolves after the
    // socket's earlier listeners. They are added before the sockets are broken off, or the event
    // could be missed.
    const closed = sockets.map((socket) => new Promise<void>((resolve) => socket.onClose(resolve)));
    for (const socket of sockets) socket.close(closeCodes.broken, '');
    await Promise.all(closed);
  }
}

function signOut(socket: Socket) {
  if (socket.farewell) socket.send(socket.farewell);
  socket.close(closeCodes.signInNeeded, 'Sign in to go on.');
}

/** Returns a socket's token. Browsers can't set headers for sockets, so it is a subprotocol after "bearer". */
function tokenOf({ headers }: IncomingMessage): string {
  const [scheme, token] = (headers['sec-websocket-protocol'] ?? '').split(',').map((part) => part.trim());
  return (scheme === 'bearer' && token) || '';
}
