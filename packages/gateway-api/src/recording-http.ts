import type { HttpPort } from './http-port';

/** For tests: a gateway that gives every call the same reply, and remembers the calls as they would be sent. */
export function createRecordingHttp(reply: unknown = {}) {
  const calls: { method: string; path: string; body?: unknown }[] = [];
  const http: HttpPort = {
    async json(method, path, body) {
      calls.push({ method, path, ...(body !== undefined && { body: JSON.parse(JSON.stringify(body)) }) });
      if (reply instanceof Error) throw reply;
      return reply;
    },
    async *stream(path) {
      calls.push({ method: 'GET', path });
      yield* reply as Iterable<Uint8Array>;
    },
  };
  return { http, calls };
}
