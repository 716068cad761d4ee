import { callRaw, type HttpMethod, type RestClient, type RestConfig } from './rest-client';

/**
 * What every endpoint function takes first: the signed-in session's way to the gateway. Retries, the refresh of the
 * credential and the wait for threads being created all happen behind it; failures arrive as `HttpError`.
 *
 * The functions of one resource form a module:
 *
 *   async function list(http: HttpPort) {
 *     return parsePage(await http.json('GET', '/api/things'), 'things', ThingSchema, 'things');
 *   }
 *   export const things = Object.freeze({ ThingSchema, list });
 */
export interface HttpPort {
  json(
    method: HttpMethod,
    path: string,
    body?: unknown,
    options?: {
      /** Whether it may be repeated until it has an answer; by default, when its method says so. */
      idempotent?: boolean;
      /** The gateway waits for another service before it replies. */
      mayTakeLong?: boolean;
      signal?: AbortSignal;
    },
  ): Promise<unknown>;
  /** The body of a GET, as it arrives. Calls `onNews` when the reply begins, and at each piece. */
  stream(path: string, signal?: AbortSignal, onNews?: () => void): AsyncIterable<Uint8Array>;
}

export function createHttpPort(config: RestConfig, client: RestClient): HttpPort {
  return {
    json: (method, path, body, { idempotent, ...options } = {}) =>
      client.json(method, path, body, { retry: { idempotent }, ...options }),
    async *stream(path, signal, onNews) {
      const { body } = await callRaw(config, { method: 'GET', path, signal });
      onNews?.();
      for await (const piece of body ?? []) {
        onNews?.();
        yield piece;
      }
    },
  };
}
