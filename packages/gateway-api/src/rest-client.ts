import { refreshAuth } from './auth-refresh';
import type { Clock } from './clock';
import { type AttemptResponse, ErrorCode, isErrorCode, parseJson, restError } from './http-error';
import { holdForPendingCreates } from './pending-creates';
import { withReplyDeadline } from './reply-deadline';
import { buildRestRequest, fetchAndLog, type RestConfig } from './rest-request';
import { CALL_RETRY, classifyHttpRetry, type WaitForOnline, withRetry } from './retry';

export type HttpMethod = 'GET' | 'PUT' | 'DELETE' | 'PATCH' | 'POST';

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
        // With the cache, a browser delays a GET for up to 20 s while an identical one is unanswered.
        const init: RequestInit = { headers, body: json, cache: 'no-store' };
        const send = (until?: AbortSignal) => fetchAndLog(config, url, { ...init, method, signal: until }, attempt);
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
