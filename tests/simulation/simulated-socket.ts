import type { WebSocket as GatewayEnd } from 'ws';

/** What a socket needs of its network. */
interface Link {
  after(ms: number, task: () => void): void;
  /** How long a frame takes one way. */
  delay(): number;
  log(what: string): void;
}

const OPEN = 1;
const CLOSED = 3;

/**
 * Frames about the queue can't get lost. They have no numbers, so the client would not notice before its next
 * connection.
 */
const canGetLost = (frame: string) => !/"type":"(connected|ping|task\.queued_message\w*)"/.test(frame);

/**
 * A client's end of a socket, with as much of a browser's `WebSocket` as the transport uses. Frames take their time and
 * stay in order, but may overtake those of other sockets.
 */
export class SimulatedSocket {
  readonly OPEN = OPEN;
  readyState = 0;
  onopen: (() => void) | null = null;
  onmessage: ((event: { data: string }) => void) | null = null;
  onclose: ((event: { code: number; reason: string }) => void) | null = null;
  /** How many frames the gateway fails to pass on, although the socket works. */
  framesToLose = 0;
  #isSilent = false;
  #closeCode: number | null = null;
  readonly #toClient: (task: () => void) => void;
  readonly #toGateway: (task: () => void) => void;

  constructor(
    private readonly gatewayEnd: GatewayEnd,
    private readonly link: Link,
    readonly path: string,
  ) {
    this.#toClient = this.#openLane();
    this.#toGateway = this.#openLane();
    gatewayEnd.on('error', () => {}); // "close" follows
    gatewayEnd.on('open', () =>
      this.#toClient(() => {
        if (this.readyState === CLOSED) return;
        this.readyState = OPEN;
        this.onopen?.();
      }),
    );
    gatewayEnd.on('message', (data) => this.#receive(String(data)));
    gatewayEnd.on('close', (code) => this.#toClient(() => this.#end(this.#closeCode ?? code)));
  }

  /** False once the client has closed the socket, or has heard that it is closed. */
  get isInUse() {
    return this.readyState < CLOSED;
  }

  send(data: string) {
    this.#toGateway(() => this.gatewayEnd.send(data));
  }

  close(code?: number, reason?: string) {
    this.readyState = CLOSED;
    this.#toGateway(() => this.gatewayEnd.close(code, reason));
  }

  /** Lets nothing more through. Neither end is told. */
  fallSilent() {
    this.#isSilent = true;
  }

  /** The gateway, or something on the way, closes the socket. */
  closeFromAfar(code: number) {
    this.#closeCode = code;
    this.gatewayEnd.terminate();
  }

  #receive(frame: string) {
    if (this.framesToLose > 0 && canGetLost(frame)) {
      this.framesToLose--;
      this.link.log(`misses ${frame.slice(0, 200)}`);
      return;
    }
    this.#toClient(() => {
      if (!this.onmessage) return;
      this.link.log(`hears ${frame.slice(0, 200)}`);
      this.onmessage({ data: frame });
    });
  }

  #end(code: number) {
    this.readyState = CLOSED;
    this.link.log(`closes with ${code}`);
    this.onclose?.({ code, reason: '' });
  }

  /** Opens one direction of the socket, in which frames arrive in the order in which they were sent. */
  #openLane() {
    let underWay: (() => void)[] = [];
    return (task: () => void) => {
      underWay.push(task);
      this.link.after(this.link.delay(), () => {
        const next = underWay.shift();
        if (this.#isSilent) underWay = [];
        else next?.();
      });
    };
  }
}
