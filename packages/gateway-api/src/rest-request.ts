import { type Clock, systemClock } from './clock';
import type { WaitForOnline } from './retry';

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
  return logAttempt(
    config,
    { method: init.method, url, attempt },
    () => (config.fetchImpl ?? fetch)(url, init),
    (response) => response.headers.get('x-trace-id'),
  );
}
