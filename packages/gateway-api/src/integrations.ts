import { apiPath } from './api-path';
import { cutShort } from './cut-short';
import type { HttpPort } from './http-port';
import { nullable, nullableString, parseEnvelope, uuid } from './wire';
import { z } from './z';

/** Text from a service or server, which may be of any length. */
const outsideText = z.string().transform((text) => cutShort(text));

/** One of several accounts that are connected to the same service. */
export const ConnectedInstanceSchema = z.object({ slug: z.string(), label: nullable(outsideText) });

const IntegrationStorageSchema = z.enum(['mcp', 'builtin']);
type IntegrationStorage = z.infer<typeof IntegrationStorageSchema>;

const toolCount = z.int().min(0).default(0);
const toolNames = z.array(outsideText).default([]);

/** A service that the agent can work with once the user has connected it. */
export const CatalogEntrySchema = z
  .object({
    slug: z.string(),
    display_name: outsideText,
    description: z.string(),
    category: z.string(),
    storage: IntegrationStorageSchema,
    source: z.enum(['catalog', 'custom']).catch('catalog'),
    connected: z.boolean(),
    multi_instance: z.boolean().default(false),
    instances: z.array(ConnectedInstanceSchema).default([]),
    server_id: nullableString,
    url: nullableString,
    auth_mode: z.enum(['oauth', 'static_headers']).catch('oauth'),
    tool_names: toolNames,
    tool_count: toolCount,
  })
  .transform((wire) => ({
    slug: wire.slug,
    displayName: wire.display_name,
    description: wire.description,
    category: wire.category,
    /** Served by an MCP server, or built into the service. With the slug it names the integration in calls. */
    storage: wire.storage,
    /** "custom" for a server that the user added. */
    source: wire.source,
    connected: wire.connected,
    /** Whether several accounts can be connected; the connected ones are `instances`. */
    multiInstance: wire.multi_instance,
    instances: wire.instances,
    /** A custom server's id and address. */
    serverId: wire.server_id,
    url: wire.url,
    authMode: wire.auth_mode,
    /** Possibly not all of them: `toolCount` is their true number. */
    toolNames: wire.tool_names,
    toolCount: wire.tool_count,
  }));
export type CatalogEntry = z.infer<typeof CatalogEntrySchema>;

/** Whether an integration answers, and with which tools. */
export const TestResultSchema = z
  .object({ connected: z.boolean(), tool_count: toolCount, tool_names: toolNames, error: nullable(outsideText) })
  .transform((wire) => ({
    connected: wire.connected,
    toolCount: wire.tool_count,
    toolNames: wire.tool_names,
    error: wire.error,
  }));
export type TestResult = z.infer<typeof TestResultSchema>;

/** The page on which the user grants access to the service. It ends with a link back to the application. */
export const OAuthStartResponseSchema = z
  .object({ authorize_url: z.string() })
  .transform((wire) => ({ authorizeUrl: wire.authorize_url }));
export type OAuthStart = z.infer<typeof OAuthStartResponseSchema>;

/** A header's value. For a secret value, which the gateway keeps to itself, only its name. */
export const HeaderValueSchema = z.union([z.string(), z.object({ ref: z.string() })]);

export const McpServerSchema = z
  .object({
    id: uuid,
    name: z.string(),
    transport: z.string(),
    url: z.string(),
    description: nullableString,
    headers: z.record(z.string(), HeaderValueSchema),
    auth_mode: z.enum(['static_headers', 'oauth']).catch('static_headers'),
  })
  .transform((wire) => ({
    id: wire.id,
    name: wire.name,
    transport: wire.transport,
    url: wire.url,
    description: wire.description,
    headers: wire.headers,
    authMode: wire.auth_mode,
  }));

export const McpServerEnvelopeSchema = z.object({ server: McpServerSchema, test: TestResultSchema });

/** A server that the user adds. It is sent as it is. */
export interface CustomServerInput {
  name: string;
  url: string;
  description?: string;
  headers?: Record<string, string>;
  /** The headers whose values are secret. */
  secret_headers?: readonly string[];
}

async function catalog(http: HttpPort): Promise<CatalogEntry[]> {
  const json = await http.json('GET', '/api/integrations/catalog');
  return parseEnvelope(json, 'integrations', z.array(CatalogEntrySchema));
}

/** Here and below, `slug` is that of an entry, or of one of its instances. */
async function test(http: HttpPort, storage: IntegrationStorage, slug: string): Promise<TestResult> {
  const path = apiPath`/api/integrations/${storage}/${slug}/test`;
  return TestResultSchema.parse(await http.json('POST', path, undefined, { mayTakeLong: true }));
}

async function reconnect(http: HttpPort, storage: IntegrationStorage, slug: string): Promise<OAuthStart> {
  const json = await http.json('POST', apiPath`/api/integrations/${storage}/${slug}/reconnect`, undefined, {
    mayTakeLong: true,
  });
  return OAuthStartResponseSchema.parse(json);
}

async function disconnect(http: HttpPort, storage: IntegrationStorage, slug: string) {
  await http.json('DELETE', apiPath`/api/integrations/${storage}/${slug}`);
}

async function oauthStartCatalog(http: HttpPort, integration: string): Promise<OAuthStart> {
  const json = await http.json('POST', '/api/integrations/oauth/start', { kind: 'catalog', integration });
  return OAuthStartResponseSchema.parse(json);
}

async function oauthStartCustom(http: HttpPort, server: CustomServerInput): Promise<OAuthStart> {
  const body = { kind: 'custom', ...server };
  const json = await http.json('POST', '/api/integrations/oauth/start', body, { mayTakeLong: true });
  return OAuthStartResponseSchema.parse(json);
}

/** Adds a server that needs no sign-in but the headers given. */
async function createMcp(http: HttpPort, server: CustomServerInput) {
  const json = await http.json('POST', '/api/integrations/static-mcp', server, { mayTakeLong: true });
  return McpServerEnvelopeSchema.parse(json);
}

export const integrations = Object.freeze({
  catalog,
  createMcp,
  disconnect,
  oauthStartCatalog,
  oauthStartCustom,
  reconnect,
  test,
});
