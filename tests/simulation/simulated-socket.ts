import type { WebSocket as GatewayEnd } from 'ws';

/** What the socket needs to know of the network that it runs over. */
interface Link {
  after(ms: number, task: () => void): void;
  /** How long a frame takes one way. */
  delay(): number;
  log(what: string): void;
}

const OPEN = 1;
const CLOSED = 3;

/** Frames that tell of the queue have no number by which a client could miss them; only the next connection tells it anew. */
const canGetLost = (frame: string) => !/"type":"(connected|ping|task\.queued_message\w*)"/.test(frame);

/**
 * A client's end of a socket, with what a browser's has and the transport uses. Frames take their time and stay in order;
 * those of other sockets overtake them.
 */
export class SimulatedSocket {
  readonly OPEN = OPEN;
  readyState = 0;
  onopen: (() => void) | null = null;
  onmessage: ((event: { data: string }) => void) | null = null;
  onclose: ((event: { code: number; reason: string }) => void) | null = null;
  /** The gateway fails to hand these on, though the socket is well. */
  framesToLose = 0;
  #isSilent = false;
  #closeCode: number | null = null;
  readonly #toClient: (task: () => void) => void;
  readonly #toGateway: (task: () => void) => void;

  constructor(
    private readonly gatewayEnd: GatewayEnd,
    private readonly link: Link,
  ) {
    this.#toClient = this.#openLane();
    this.#toGateway = this.#openLane();
    gatewayEnd.on('error', () => {}); // a close follows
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

  /** The client has neither closed it nor heard of its end. */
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

  /** Nothing gets through any more, and neither end is told. */
  fallSilent() {
    this.#isSilent = true;
  }

  /** The gateway closes it, or something on the way does. */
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

  /** One direction: what is sent later arrives later. */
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
