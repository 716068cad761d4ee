import type { WebSocket } from 'ws';
import type { Clock } from './clock';
import type { Fault } from './faults';
import { Fields, isText } from './fields';

export const closeCodes = {
  malformed: 1007,
  /** Breaks the connection off without a closing frame. This code is never sent. */
  broken: 1006,
  signInNeeded: 4001,
  notAllowed: 4003,
  notFound: 4004,
  noPong: 4009,
};

const MAX_UNANSWERED_PINGS = 2;

/** A client's WebSocket. Its frames are JSON objects with a `type`. It sends pings and closes if no pongs come back. */
export class Socket {
  /** The frame that the client gets when its sign-in ends while it is connected. */
  farewell: object | null = null;
  readonly #ws: WebSocket;
  readonly #listeners: ((type: string, message: Fields) => void)[] = [];
  /** Delayed frames. Later frames wait behind them, even after the delay has ended, to keep the order. */
  readonly #delayed: string[] = [];
  #pings = 0;
  #unansweredPings = 0;
  #framesToLose = 0;
  #delayMs = 0;
  #silent = false;

  constructor(
    ws: WebSocket,
    private readonly clock: Clock,
    pingIntervalMs: number,
  ) {
    this.#ws = ws;
    this.onClose(clock.every(pingIntervalMs, () => this.#ping()));
    ws.on('message', (data) => this.#hear(data.toString()));
    ws.on('error', (error) => console.error('A socket failed:', error.message));
    this.onMessage((type) => {
      if (type === 'pong') this.#unansweredPings = 0;
    });
  }

  send(frame: object) {
    if (this.#silent) return;
    if (this.#framesToLose > 0) {
      this.#framesToLose--;
      return;
    }
    const text = JSON.stringify(frame);
    if (this.#delayMs === 0 && this.#delayed.length === 0) return this.#ws.send(text);
    this.#delayed.push(text);
    this.clock.after(this.#delayMs, () => {
      const next = this.#delayed.shift();
      if (next !== undefined) this.#ws.send(next);
    });
  }

  onMessage(listener: (type: string, message: Fields) => void) {
    this.#listeners.push(listener);
  }

  onClose(listener: () => void) {
    this.#ws.once('close', () => {
      try {
        listener();
      } catch (error) {
        console.error('The end of a socket could not be noted:', error); // the disk may be full
      }
    });
  }

  close(code: number, reason: string) {
    if (code === closeCodes.broken) this.#ws.terminate();
    else this.#ws.close(code, reason);
  }

  /** Applies a fault to this socket from now on. Without one, it works normally again. */
  suffer({ delayMs = 0, dropFrames = 0, silent = false, closeCode = null }: Partial<Fault>) {
    this.#delayMs = delayMs;
    this.#framesToLose = dropFrames;
    this.#silent = silent;
    if (closeCode !== null) this.close(closeCode, 'This socket was set to close.');
  }

  #hear(text: string) {
    try {
      const message = new Fields(JSON.parse(text), null);
      const type = message.need('type', isText);
      for (const listener of this.#listeners) listener(type, message);
    } catch (error) {
      console.error('A socket sent a message that could not be handled:', error);
      this.close(closeCodes.malformed, 'unreadable message');
    }
  }

  #ping() {
    if (this.#silent) return;
    if (this.#unansweredPings >= MAX_UNANSWERED_PINGS) return this.close(closeCodes.noPong, 'no pong');
    this.#unansweredPings++;
    this.send({ type: 'ping', request_id: String(this.#pings++) });
  }
}
