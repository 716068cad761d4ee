import { refreshAuth } from './auth-refresh';
import { type Clock, systemClock } from './clock';
import { type AttemptResponse, ErrorCode, isErrorCode, parseJson, restError, restErrorFromText } from './http-error';
import { holdForPendingCreates } from './pending-creates';
import { withReplyDeadline } from './reply-deadline';
import { CALL_RETRY, classifyHttpRetry, type WaitForOnline, withRetry } from './retry';

export type HttpMethod = 'GET' | 'PUT' | 'DELETE' | 'PATCH' | 'POST';

/** Read afresh for every request: the user may sign in or choose another gateway at any time. */
export interface RestConfig {
  baseURL(): string;
  /** Null or empty when signed out. */
  authToken(): string | null | Promise<string | null>;
  clientVersion: string;
  extraHeaders: Record<string, string>;
  onCall?(record: HttpCallRecord): void;
  waitForOnline: WaitForOnline;
  fetchImpl?: typeof fetch;
  clock?: Clock;
  random?: () => number;
}

/** One attempt at a call, as the call log keeps it. */
export interface HttpCallRecord {
  method: string;
  url: string;
  /** Null when no response came; `error` then says why. */
  status: number | null;
  durationMs: number;
  traceId: string | null;
  error?: unknown;
  attempt: number;
}

/** How calls leave this process. */
export interface RestPlatform {
  /** Decides once to which gateway the call goes. Returns a function that sends a single attempt. */
  prepare(call: {
    method: HttpMethod;
    path: string;
    body?: unknown;
    mayTakeLong?: boolean;
  }): (attempt: number, signal?: AbortSignal) => Promise<AttemptResponse>;
  waitForOnline: WaitForOnline;
  clock?: Clock;
  random?: () => number;
}

export interface RestCallOptions {
  retry?: {
    /** Whether repeating the call does no harm; by default, when its method says so. */
    idempotent?: boolean;
    attempts?: number;
    budgetMs?: number;
  };
  signal?: AbortSignal;
  /** The gateway waits for a device or another service before it replies. Other calls are given up after a while. */
  mayTakeLong?: boolean;
  /** For the check of the credential itself, which must not start another. */
  skipAuthRefresh?: boolean;
}

const SAFE_METHODS: readonly HttpMethod[] = ['GET', 'PUT', 'DELETE'];
const REPLY_WAIT_MS = 30_000;

export function createFetchPlatform(config: RestConfig): RestPlatform {
  return {
    waitForOnline: config.waitForOnline,
    clock: config.clock,
    random: config.random,
    prepare({ method, path, body, mayTakeLong }) {
      const baseURL = config.baseURL();
      const json = body === undefined || body === null ? undefined : JSON.stringify(body);
      return async (attempt, signal) => {
        const { url, headers } = await buildRestRequest(config, { baseURL, path, hasBody: json !== undefined });
        const send = (until?: AbortSignal) =>
          fetchAndLog(config, url, { method, headers, body: json, signal: until }, attempt);
        // A large body may be long on its way over a slow line.
        const waitMs = REPLY_WAIT_MS + (json?.length ?? 0);
        const response = await (mayTakeLong
          ? send(signal)
          : withReplyDeadline(waitMs, send, { signal, clock: config.clock }));
        return {
          status: response.status,
          body: parseJson(await response.text()),
          header: (name) => response.headers.get(name),
        };
      };
    },
  };
}

export class RestClient {
  constructor(private readonly platform: RestPlatform) {}

  /** Returns the reply's JSON, {} when there is none. A reply that reports a failure rejects with an `HttpError`. */
  async json(method: HttpMethod, path: string, body?: unknown, options: RestCallOptions = {}): Promise<unknown> {
    const { waitForOnline, clock, random } = this.platform;
    const { retry = {}, signal, mayTakeLong, skipAuthRefresh } = options;
    const idempotent = retry.idempotent ?? SAFE_METHODS.includes(method);
    const attemptCall = this.platform.prepare({ method, path, body, mayTakeLong });
    await holdForPendingCreates(path);

    const send = () =>
      withRetry(
        async (attempt) => {
          const response = await attemptCall(attempt, signal);
          if (response.status < 200 || response.status > 299) throw restError(response);
          return response.body ?? {};
        },
        {
          attempts: retry.attempts ?? (idempotent ? CALL_RETRY.attempts : 1),
          budgetMs: retry.budgetMs ?? CALL_RETRY.budgetMs,
          signal,
          classify: (error, attempt) => classifyHttpRetry(error, attempt, idempotent, random),
          waitOnline: waitForOnline,
          clock,
        },
      );

    try {
      return await send();
    } catch (error) {
      if (skipAuthRefresh || !isErrorCode(error, ErrorCode.Unauthorized)) throw error;
      await refreshAuth();
      return send();
    }
  }
}

interface RawCall {
  method: string;
  path: string;
  body?: { data: BodyInit; contentType: string };
  signal?: AbortSignal;
}

/**
 * A call whose body or reply is no JSON: files, recordings, streams. It is sent once, starts no refresh of the credential
 * and does not wait for threads being created. A reply that reports a failure rejects with an `HttpError`.
 */
export async function callRaw(config: RestConfig, { method, path, body, signal }: RawCall): Promise<Response> {
  const { url, headers } = await buildRestRequest(config, { path });
  if (body) headers['Content-Type'] = body.contentType;
  const response = await fetchAndLog(config, url, { method, headers, body: body?.data, signal });
  if (response.ok) return response;
  throw restErrorFromText(response.status, await response.text(), (name) => response.headers.get(name));
}

interface RestRequest {
  /** The configured one when absent. */
  baseURL?: string;
  /** With its query, already encoded. */
  path: string;
  /** Whether the request has a JSON body. */
  hasBody?: boolean;
}

export async function buildRestRequest(config: RestConfig, { baseURL, path, hasBody }: RestRequest) {
  const url = (baseURL ?? config.baseURL()) + path;
  const headers: Record<string, string> = { 'X-Vorn-Client-Version': config.clientVersion, ...config.extraHeaders };
  const token = await config.authToken();
  if (token) headers.Authorization = `Bearer ${token}`;
  if (hasBody) headers['Content-Type'] = 'application/json';
  return { url, headers };
}

/** Sends one attempt and reports it to the call log, whether or not a response came. */
export async function logAttempt<Reply extends { status: number }>(
  config: RestConfig,
  call: Pick<HttpCallRecord, 'method' | 'url' | 'attempt'>,
  send: () => Promise<Reply>,
  traceIdOf: (reply: Reply) => string | null,
): Promise<Reply> {
  const clock = config.clock ?? systemClock;
  const start = clock.monotonicNow();
  const log = (outcome: Pick<HttpCallRecord, 'status' | 'traceId' | 'error'>) =>
    config.onCall?.({ ...call, durationMs: clock.monotonicNow() - start, ...outcome });
  try {
    const reply = await send();
    log({ status: reply.status, traceId: traceIdOf(reply) });
    return reply;
  } catch (error) {
    log({ status: null, traceId: null, error });
    throw error;
  }
}

export function fetchAndLog(
  config: RestConfig,
  url: string,
  init: RequestInit & { method: string },
  attempt = 1,
): Promise<Response> {
  const { method } = init;
  // With the cache, a browser keeps the answer to a GET, and delays an identical one meanwhile, for up to 20 s. It does
  // neither for other methods. Without the cache, it asks the gateway before each request whether that is allowed.
  const cache = method === 'GET' ? 'no-store' : 'default';
  return logAttempt(
    config,
    { method, url, attempt },
    () => (config.fetchImpl ?? fetch)(url, { ...init, cache }),
    (response) => response.headers.get('x-trace-id'),
  );
}
