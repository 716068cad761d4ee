import { randomUUID } from 'node:crypto';
import type { Gateway } from '../frame/gateway';
import { Records } from '../frame/records';
import { Secrets } from '../frame/secrets';
import { listTools } from './mcp-client';

/** A server with tools that the user has added. */
export interface McpServer {
  id: string;
  slug: string;
  name: string;
  transport: 'http';
  url: string;
  description: string | null;
  /** Secret ones are kept elsewhere, and nobody is told their values again. */
  headers: Readonly<Record<string, string | { ref: string }>>;
  auth_mode: 'oauth' | 'static_headers';
  /** As of the last time that the server answered. */
  tool_names: readonly string[];
  updated_at: string;
}

export interface NewMcpServer extends Pick<McpServer, 'slug' | 'name' | 'url' | 'description' | 'auth_mode'> {
  headers: Readonly<Record<string, string>>;
  secretHeaders: readonly string[];
}

export class McpServers {
  readonly records: Records<McpServer>;
  readonly #secrets: Secrets;
  readonly #closing: AbortSignal;

  constructor(gateway: Gateway) {
    const { store, users, closing } = gateway;
    this.#secrets = new Secrets(gateway);
    this.#closing = closing;
    this.records = new Records<McpServer>(store, users, {
      name: 'mcp-servers',
      id: (server) => server.slug,
      missing: ['INTEGRATION_NOT_FOUND', 'This server was not added.'],
    });
    this.records.onRemove((_, { headers }) => this.#forget(headers));
  }

  /** Takes the place of the server with its slug. */
  async put(userId: string, { headers, secretHeaders, ...server }: NewMcpServer): Promise<McpServer> {
    const isSecret = (name: string) => secretHeaders.some((one) => one.toLowerCase() === name.toLowerCase());
    const kept = await Promise.all(
      Object.entries(headers).map(async ([name, value]) => [
        name,
        isSecret(name) ? { ref: await this.#secrets.keep(value) } : value,
      ]),
    );
    const earlier = this.records.find(userId, server.slug);
    if (earlier) this.#forget(earlier.headers);
    return this.records.put(userId, {
      id: earlier?.id ?? randomUUID(),
      transport: 'http',
      tool_names: [],
      ...server,
      headers: Object.fromEntries(kept),
    });
  }

  /** Tries to reach the server, and notes which tools it has. */
  async test(userId: string, { slug, url, headers }: McpServer, signal: AbortSignal): Promise<readonly string[]> {
    const sent = new Headers();
    for (const [name, value] of Object.entries(headers)) {
      sent.set(name, typeof value === 'string' ? value : await this.#secrets.reveal(value.ref));
    }
    const tool_names = await listTools(url, sent, AbortSignal.any([signal, this.#closing]));
    this.#closing.throwIfAborted();
    if (this.records.find(userId, slug)) this.records.change(userId, slug, { tool_names });
    return tool_names;
  }

  #forget(headers: McpServer['headers']) {
    for (const value of Object.values(headers)) if (typeof value === 'object') this.#secrets.forget(value.ref);
  }
}
