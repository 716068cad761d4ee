/*
 * Asks an MCP server for its tool names through a short session of JSON-RPC messages sent by POST.
 * The handshake has to come first: `initialize`, then the notification that it is done, then the
 * pages of the list. The session keeps the headers and one time limit for all its requests, and
 * turns failures into messages for the user.
 */
import { isList, isObject, isText, type JsonObject } from '../server/fields';

const PROTOCOL_VERSION = '2025-06-18';
const PATIENCE_MS = 10_000;

/** Returns the names of an MCP server's tools (over streamable HTTP). Rejects with a message for the user. */
export async function listTools(url: string, headers: Headers): Promise<string[]> {
  const server = new McpSession(url, headers);
  const clientInfo = { name: 'local-gateway', version: '1' };
  await server.ask('initialize', { protocolVersion: PROTOCOL_VERSION, capabilities: {}, clientInfo });
  await server.send({ method: 'notifications/initialized' });
  const names: string[] = [];
  // The first request has no cursor. The loop goes on for as long as a page names the next one.
  for (let cursor: unknown; ; ) {
    const page = await server.ask('tools/list', isText(cursor) ? { cursor } : {});
    const tools = isList(page.tools) ? page.tools.filter(isObject) : [];
    names.push(...tools.map(({ name }) => String(name)));
    cursor = page.nextCursor;
    if (!isText(cursor)) return names;
  }
}

class McpSession {
  /**
   * Starts with the session, so all requests together have ten seconds, not each of them.
   */
  readonly #signal = AbortSignal.timeout(PATIENCE_MS);
  #asked = 0;

  constructor(
    private readonly url: string,
    private readonly headers: Headers,
  ) {
    // Changes the caller's own object, to which `send` later adds the session id.
    headers.set('accept', 'application/json, text/event-stream');
    headers.set('content-type', 'application/json');
  }

  async ask(method: string, params: object): Promise<JsonObject> {
    const id = ++this.#asked;
    // A stream may carry other messages too, so the answer is picked by its id.
    const answer = (await this.send({ id, method, params })).find((message) => message.id === id);
    if (isObject(answer?.result)) return answer.result;
    throw new Error(isObject(answer?.error) ? String(answer.error.message) : 'This address does not speak MCP.');
  }

  /** Sends a message and returns those that come back. */
  async send(message: object): Promise<JsonObject[]> {
    const { response, text } = await this.#post(JSON.stringify({ jsonrpc: '2.0', ...message }));
    if (!response.ok) throw new Error(`This server refuses the connection (${response.status}).`);
    const session = response.headers.get('mcp-session-id');
    if (session) this.headers.set('mcp-session-id', session);
    const isStream = response.headers.get('content-type')?.startsWith('text/event-stream');
    // Blank lines separate the events of a stream. A notification may get an empty body, which
    // yields no messages.
    return (isStream ? text.split(/\r?\n\r?\n/).map(dataOf) : [text]).flatMap(parseMessage);
  }

  async #post(body: string) {
    try {
      const response = await fetch(this.url, { method: 'POST', headers: this.headers, body, signal: this.#signal });
      // Reading the body inside the `try` gives a timeout or a break halfway through the same kind
      // of message.
      return { response, text: await response.text() };
    } catch (cause) {
      const reason = this.#signal.aborted ? 'takes too long to answer' : 'can’t be reached';
      throw new Error(`This server ${reason}.`, { cause });
    }
  }
}

const dataOf = (event: string) =>
  event
    .split(/\r?\n/)
    .filter((line) => line.startsWith('data:'))
    .map((line) => line.slice('data:'.length))
    .join('\n');

function parseMessage(text: string): JsonObject[] {
  try {
    const message = JSON.parse(text);
    return isObject(message) ? [message] : [];
  } catch {
    // Text that isn't JSON is dropped; `ask` then finds no answer and reports that the address
    // doesn't speak MCP.
    return [];
  }
}
