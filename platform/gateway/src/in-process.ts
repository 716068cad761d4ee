import { type IncomingMessage, request } from 'node:http';
import type { Socket } from 'node:net';
import { addAbortSignal, type Duplex, Readable } from 'node:stream';
import { WebSocket } from 'ws';

/** How a client connects to its gateway. */
export interface Way {
  fetch: typeof fetch;
  createSocket(url: string, protocols: string[]): WebSocket;
}

/**
 * Connects to a gateway in the same process, without the network. Data arrives within one turn of the event loop,
 * always in the same order. With a clock and random numbers of its own, a test is therefore exactly repeatable.
 */
export function connectInProcess({ connect }: { connect(): Duplex }): Way {
  const createConnection = () => connect() as Socket;
  return {
    async fetch(input, init) {
      const sent = new Request(input, init);
      const { url, method, signal } = sent;
      const body = Buffer.from(await sent.arrayBuffer());
      const reply = await new Promise<IncomingMessage>((resolve, reject) => {
        const options = { method, headers: Object.fromEntries(sent.headers), signal, createConnection };
        request(url, options, resolve).on('error', reject).end(body);
      });
      addAbortSignal(signal, reply);
      const bytes = reply.statusCode === 204 ? null : (Readable.toWeb(reply) as ReadableStream);
      return new Response(bytes, { status: reply.statusCode, headers: reply.headers as Record<string, string> });
    },
    createSocket: (url, protocols) => new WebSocket(url, protocols, { createConnection }),
  };
}
