/*
 * Runs operations on a device over its socket and pairs the answers with the requests. run sends a
 * request and waits on a promise kept in #runs under the request's id. #hear passes output on and
 * settles the promise when the device is done. An aborted signal or a closed socket rejects it
 * earlier.
 */
import { type Fields, isObject, isText, type JsonObject } from '../server/fields';
import { GatewayError } from '../server/gateway-error';
import type { Socket } from '../server/socket';

export interface OperationRequest {
  /** The full name, as "fs.list". */
  operation: string;
  version: number;
  input: JsonObject;
}

export interface OperationOptions {
  signal: AbortSignal;
  /** The folder to which relative paths refer. */
  workdir?: string | null;
  onOutput?(text: string): void;
}

interface Run {
  resolve(result: JsonObject): void;
  reject(error: Error): void;
  onOutput?(text: string): void;
}

/** A device's toolbox program, connected by a socket. */
export class Toolbox {
  readonly #runs = new Map<string, Run>();
  #count = 0;

  constructor(
    private readonly socket: Socket,
    /** The operations that it knows, in a form like "fs.list:2". */
    readonly operations: readonly unknown[],
  ) {
    socket.onMessage((type, message) => this.#hear(type, message));
    socket.onClose(() => this.abandon());
  }

  async run(request: OperationRequest, { signal, workdir, onOutput }: OperationOptions): Promise<JsonObject> {
    // A signal that has already aborted fires no further event, so the listener below would miss
    // it.
    signal.throwIfAborted();
    const id = String(this.#count++);
    // Rejects at once instead of waiting for the device to confirm. An answer that comes later
    // finds no run and is ignored.
    const cancel = () => {
      this.socket.send({ type: 'operation.cancel', request_id: id });
      this.#runs.get(id)?.reject(signal.reason);
    };
    signal.addEventListener('abort', cancel);
    try {
      return await new Promise((resolve, reject) => {
        // Registered before the request is sent, so that an answer finds its run.
        this.#runs.set(id, { resolve, reject, onOutput });
        this.socket.send({ type: 'operation.run', request_id: id, ...request, workdir });
      });
    } finally {
      // Without this, a later abort of the same signal would send a cancellation for an operation
      // that has ended.
      signal.removeEventListener('abort', cancel);
      this.#runs.delete(id);
    }
  }

  /** Ends all running operations, since the device can't be reached any more. */
  abandon() {
    // Entries aren't deleted here. Each rejection leads to the finally block of its run, which
    // does that.
    for (const [request_id, run] of this.#runs) {
      this.socket.send({ type: 'operation.cancel', request_id });
      run.reject(deviceOffline());
    }
  }

  #hear(type: string, message: Fields) {
    const run = this.#runs.get(message.get('request_id', isText) ?? '');
    if (type === 'operation.output') run?.onOutput?.(message.need('output', isText));
    if (type !== 'operation.done') return;
    const error = message.get('error', isObject);
    // Invalid input is the caller's mistake and gives a 400. Other errors of the device give a
    // 502.
    if (error?.code === 'invalid_input') run?.reject(new GatewayError(400, 'INVALID_REQUEST', String(error.message)));
    else if (error) run?.reject(new GatewayError(502, 'OPERATION_FAILED', String(error.message)));
    else run?.resolve(message.need('result', isObject));
  }
}

export const deviceOffline = () => new GatewayError(503, 'DEVICE_OFFLINE', 'This device is not connected.');
