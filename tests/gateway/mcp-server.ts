/*
 * Answers JSON-RPC requests over HTTP with one event each, and keeps the headers of what it was
 * sent, so that a test can check them afterwards.
 */
import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { onTestFinished } from 'vitest';

/**
 * Starts a server that speaks just enough MCP to list its tools, as a stream and in two pages. `refuse` returns why it
 * doesn't answer a request, or null.
 */
export async function openMcpServer(tools: string[], refuse?: (headers: IncomingHttpHeaders) => string | null) {
  const seen: IncomingHttpHeaders[] = [];
  const server = createServer(async (request, response) => {
    seen.push(request.headers);
    const { id, method, params } = (await json(request)) as {
      id?: number;
      method: string;
      params?: { cursor?: string };
    };
    // A message without an id is a notification, which expects no result.
    if (id === undefined) return response.writeHead(202).end();
    // With the tools a, b and c, the first page holds a and a cursor, the second b and c and no
    // cursor, which ends the listing.
    const page = params?.cursor ? { tools: tools.slice(1) } : { tools: tools.slice(0, 1), nextCursor: 'more' };
    const result =
      method === 'tools/list' ? { tools: page.tools.map((name) => ({ name })), nextCursor: page.nextCursor } : {};
    const reason = refuse?.(request.headers);
    const message = JSON.stringify({ jsonrpc: '2.0', id, ...(reason ? { error: { message: reason } } : { result }) });
    response.writeHead(200, { 'content-type': 'text/event-stream', 'mcp-session-id': 'one' });
    response.end(`event: message\ndata: ${message}\n\n`);
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose, so the address is known only from here on.
  await once(server, 'listening');
  onTestFinished(() => void server.close());
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/mcp`, seen };
}
