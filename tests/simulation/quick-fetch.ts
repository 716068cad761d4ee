import { type IncomingMessage, request } from 'node:http';
import type { Socket } from 'node:net';
import type { Duplex } from 'node:stream';

/**
 * Makes a `fetch` for short answers within this process. It does only what a run needs, since each makes hundreds of
 * calls.
 */
export const quickFetch =
  ({ connect }: { connect(): Duplex }): typeof fetch =>
  (url, { method, headers, body } = {}) =>
    new Promise((resolve, reject) => {
      const createConnection = () => connect() as Socket;
      const sent = request(String(url), {
        method,
        headers: Object.fromEntries(new Headers(headers)),
        createConnection,
      });
      sent.on('error', reject);
      sent.on('response', (reply: IncomingMessage) => {
        let text = '';
        reply.setEncoding('utf8');
        reply.on('data', (piece: string) => {
          text += piece;
        });
        reply.on('end', () => resolve(new Response(text || null, { status: reply.statusCode })));
      });
      sent.end(body);
    });
