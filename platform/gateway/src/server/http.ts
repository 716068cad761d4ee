import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Clock } from './clock';
import type { Fault, Faults } from './faults';
import { Fields } from './fields';
import { GatewayError } from './gateway-error';
import { refuseStrangers } from './local-only';
import { refuseOtherAccounts } from './other-accounts';
import type { Owner } from './owner';
import { type ParamNames, Routes } from './routes';
import type { Caller, SignIns } from './sign-ins';

export class Request<Name extends string = string> {
  constructor(
    readonly params: Readonly<Record<Name, string>>,
    readonly query: URLSearchParams,
    readonly headers: IncomingHttpHeaders,
    readonly bytes: Buffer,
    /** The body as a JSON object, unless its route takes any kind of body. */
    readonly body: Fields,
    /** Fires when the client no longer waits for the answer. */
    readonly signal: AbortSignal,
  ) {}
}

/** An answer with a status, headers and a body, where a JSON value is not enough. */
export class Reply {
  constructor(
    readonly status: number,
    readonly headers: Readonly<Record<string, string>>,
    readonly body: string | Uint8Array | AsyncIterable<string | Uint8Array>,
  ) {}
}

/** Limits a request's body. The largest file that the application reads has 100 MiB. */
const MAX_BODY_BYTES = 128 * 1024 * 1024;

/** A file that is being received. */
export interface Upload {
  headers: IncomingHttpHeaders;
  bytes: AsyncIterable<Uint8Array>;
}

/** Handlers return a JSON value, a `Reply`, or nothing. */
type Handler = (request: Request, caller: Caller) => unknown;
type OpenHandler = (request: Request) => unknown;
type Route = (message: IncomingMessage, read: () => Promise<Request>) => unknown;

export class Http {
  readonly #routes = new Routes<Route>();

  constructor(
    private readonly owner: Owner,
    private readonly signIns: SignIns,
    private readonly faults: Faults,
    private readonly clock: Clock,
    private readonly newId: () => string,
  ) {}

  /** Adds a route for signed-in users: `on('GET /api/tasks/{id}', ({ params }, { userId }) => …)`. */
  on<Pattern extends string>(
    pattern: Pattern,
    handler: (request: Request<ParamNames<Pattern>>, caller: Caller) => unknown,
  ) {
    this.#routes.add(pattern, async ({ headers }, read) => {
      const caller = this.signIns.need(headers.authorization);
      return (handler as Handler)(await read(), caller);
    });
  }

  /** Adds a route for a file of any size. The handler gets the bytes as they arrive. */
  onUpload(pattern: string, handler: (upload: Upload, caller: Caller) => unknown) {
    this.onOpenUpload(pattern, (upload) => handler(upload, this.signIns.need(upload.headers.authorization)));
  }

  /** Adds a route for uploads that the handler itself authorises. */
  onOpenUpload(pattern: string, handler: (upload: Upload) => unknown) {
    this.#routes.add(pattern, (message) => {
      // The connection stays open, so that an answer can be sent even if the bytes can't be stored.
      const bytes = message.iterator({ destroyOnReturn: false });
      return handler({ headers: message.headers, bytes });
    });
  }

  /** Adds a route without a sign-in, for every program of the account that runs the gateway. */
  onOpen<Pattern extends string>(pattern: Pattern, handler: (request: Request<ParamNames<Pattern>>) => unknown) {
    this.#routes.add(pattern, async ({ socket }, read) => {
      refuseOtherAccounts(socket);
      return (handler as OpenHandler)(await read());
    });
  }

  /** Adds a route that controls the gateway itself. It requires the owner's key. */
  onOwner(pattern: string, handler: (request: Request) => unknown) {
    this.#routes.add(pattern, async ({ headers }, read) => {
      this.owner.need(headers.authorization);
      return handler(await read());
    });
  }

  async handle(message: IncomingMessage, response: ServerResponse) {
    const traceId = this.newId();
    response.setHeader('x-trace-id', traceId);
    try {
      refuseStrangers(message.headers);
      allowOrigin(message, response);
      if (message.method === 'OPTIONS') return response.writeHead(204).end();
      const fault = message.url?.startsWith('/_') ? null : this.faults.take(`${message.method} ${message.url}`);
      if (fault) {
        await this.clock.wait(fault.delayMs);
        if (fault.closeCode !== null) return await breakOff(message, fault.afterBytes);
        if (fault.silent) return;
        if (fault.status !== null) throw refusal(fault.status, fault);
      }
      const answer = await this.#answer(message, response);
      if (fault?.answerDelayMs) await this.clock.wait(fault.answerDelayMs);
      if (fault?.loseAnswer) return message.socket.destroy();
      await send(response, answer);
    } catch (error) {
      if (response.headersSent || response.destroyed) return response.destroy();
      if (!(error instanceof GatewayError))
        console.error(`${message.method} ${message.url} failed (${traceId}):`, error);
      else if (error.code === 'INVALID_REQUEST') error.message += ` (${message.method} ${message.url})`;
      await send(response, errorReply(error));
    }
  }

  async #answer(message: IncomingMessage, response: ServerResponse) {
    const { method = '', url = '', headers } = message;
    const { handler, params, query, members } = this.#routes.find(method, url);
    const gone = new AbortController();
    response.once('close', () => gone.abort());
    return handler(message, async () => {
      const bytes = await readBody(message);
      return new Request(params, query, headers, bytes, readMembers(method, bytes, members), gone.signal);
    });
  }
}

/** Reads a JSON body. `members` names what it may have; "*" allows any other kind of body, and "-" an empty edit. */
function readMembers(method: string, bytes: Buffer, members: readonly string[]): Fields {
  if (members.includes('*')) return new Fields({}, members);
  const body = new Fields(parseJson(bytes.toString() || '{}'), members);
  if (method === 'PATCH' && !members.some((name) => name === '-' || body.has(name))) {
    throw new GatewayError(400, 'INVALID_REQUEST', 'This changes nothing.');
  }
  return body;
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new GatewayError(400, 'INVALID_REQUEST', 'The body is not JSON.');
  }
}

async function readBody(message: IncomingMessage): Promise<Buffer> {
  let chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of message) {
    size += chunk.length;
    if (size <= MAX_BODY_BYTES) chunks.push(chunk);
    else chunks = []; // reads on, since many clients read no answer before they have sent everything
  }
  if (size > MAX_BODY_BYTES) throw new GatewayError(413, 'REQUEST_TOO_LARGE', 'This is too large to send.');
  return Buffer.concat(chunks);
}

async function breakOff(message: IncomingMessage, afterBytes: number) {
  const { socket } = message;
  let received = 0;
  if (afterBytes > 0) {
    for await (const chunk of message) {
      received += chunk.length;
      if (received >= afterBytes) break;
    }
  }
  socket.destroy();
}

function allowOrigin({ headers, method }: IncomingMessage, response: ServerResponse) {
  if (!headers.origin) return;
  response.setHeader('access-control-allow-origin', headers.origin);
  response.setHeader('access-control-expose-headers', 'etag, retry-after, x-trace-id');
  response.setHeader('vary', 'origin');
  if (method !== 'OPTIONS') return;
  response.setHeader('access-control-allow-methods', 'GET, POST, PUT, PATCH, DELETE');
  response.setHeader('access-control-allow-headers', headers['access-control-request-headers'] ?? '');
  response.setHeader('access-control-max-age', '600');
}

function refusal(status: number, { code, retryAfter }: Fault) {
  return new GatewayError(status, code, 'This request was set to fail.', {
    retryable: status === 429 || status >= 500,
    retryAfterSeconds: retryAfter,
  });
}

function errorReply(error: unknown): Reply {
  const { status, code, message, retryable, retryAfterSeconds } =
    error instanceof GatewayError ? error : new GatewayError(500, 'INTERNAL_ERROR', 'Something went wrong.');
  const headers: Record<string, string> =
    retryAfterSeconds === null ? {} : { 'retry-after': String(retryAfterSeconds) };
  return code === null
    ? new Reply(status, headers, message)
    : json(status, { detail: { code, message, retryable } }, headers);
}

function json(status: number, value: unknown, headers: Record<string, string> = {}): Reply {
  return new Reply(status, { 'content-type': 'application/json', ...headers }, JSON.stringify(value));
}

async function send(response: ServerResponse, answer: unknown) {
  if (answer === undefined) return response.writeHead(204).end();
  const { status, headers, body } = answer instanceof Reply ? answer : json(200, answer);
  if (typeof body === 'string' || body instanceof Uint8Array) {
    response.writeHead(status, { 'content-length': Buffer.byteLength(body), ...headers }).end(body);
  } else {
    // Headers are sent at once, so that the client knows of the answer even if its first bytes take long.
    response.writeHead(status, headers).flushHeaders();
    await pipeline(Readable.from(body), response);
  }
}
