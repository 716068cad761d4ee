import type { Gateway } from '../server/gateway';
import { Records } from '../server/records';
import { listTools } from './mcp-client';

/** An MCP server that a user has added. */
export interface McpServer {
  id: string;
  slug: string;
  name: string;
  transport: 'http';
  url: string;
  description: string | null;
  headers: Readonly<Record<string, string | { sealed: string }>>;
  auth_mode: 'oauth' | 'static_headers';
  /** The names from the last successful test. */
  tool_names: readonly string[];
  updated_at: string;
}

export interface NewMcpServer extends Pick<McpServer, 'name' | 'url' | 'description' | 'auth_mode'> {
  headers: Readonly<Record<string, string>>;
  secretHeaders: readonly string[];
}

export class McpServers {
  readonly records: Records<McpServer>;

  constructor(private readonly gateway: Gateway) {
    this.records = new Records<McpServer>(gateway, {
      name: 'mcp-servers',
      id: (server) => server.slug,
      missing: ['INTEGRATION_NOT_FOUND', 'This server was not added.'],
    });
  }

  /** Saves a server, and replaces the one with that slug. */
  put(userId: string, slug: string, { headers, secretHeaders, ...server }: NewMcpServer): McpServer {
    const secretNames = secretHeaders.map((name) => name.toLowerCase());
    const kept = Object.entries(headers).map(([name, value]) => [
      name,
      secretNames.includes(name.toLowerCase()) ? { sealed: this.gateway.secrets.seal(value) } : value,
    ]);
    return this.records.put(userId, {
      ...server,
      id: this.records.find(userId, slug)?.id ?? this.gateway.newId(),
      slug,
      transport: 'http',
      headers: Object.fromEntries(kept),
      tool_names: [],
    });
  }

  /** Connects to the server and saves the names of its tools. */
  async test(userId: string, { slug, url, headers }: McpServer): Promise<readonly string[]> {
    const { secrets, closing } = this.gateway;
    const sent = new Headers();
    const hidden: string[] = [];
    for (const [name, value] of Object.entries(headers)) {
      if (typeof value === 'string') {
        sent.set(name, value);
        continue;
      }
      const secret = secrets.open(value.sealed);
      sent.set(name, secret);
      hidden.push(secret);
    }
    const tool_names = await listTools(url, sent).catch((error: Error) => {
      throw new Error(withoutKeys(error.message, hidden));
    });
    closing.throwIfAborted();
    if (this.records.find(userId, slug)) this.records.change(userId, slug, { tool_names });
    return tool_names;
  }
}

/** Removes keys from an error, since some servers repeat the one that they refuse. A "Bearer" before it stays. */
function withoutKeys(text: string, secrets: readonly string[]): string {
  const keys = secrets.flatMap((secret) => secret.trim().split(/\s+/).at(-1) || []);
  return keys.reduce((rest, key) => rest.replaceAll(key, '[REDACTED]'), text);
}

/** Returns a server for clients. For a secret header, they only learn that it exists. */
export const withoutSecrets = ({ headers, ...server }: McpServer) => ({
  ...server,
  headers: Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [name, typeof value === 'string' ? value : { ref: name }]),
  ),
});
