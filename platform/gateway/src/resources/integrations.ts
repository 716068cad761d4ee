/*
 * Keeps the connected accounts of each user and presents them together with the offers and the
 * user's own servers. A storage and a slug are first turned into a target by find, and test and
 * disconnect then branch on whether that target holds a server. Accounts and servers are stored
 * apart but addressed by the same kind of slug, so addServer steers clear of slugs that offers or
 * accounts use.
 */
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { Records } from '../server/records';
import { type Offer, offers } from './integration-offer';
import type { McpServer, McpServers, NewMcpServer } from './mcp-servers';

/** A connected account of a service, which the agent can use. */
export interface Connection {
  /**
   * Identifies the connection among those of its user. With several accounts it contains the
   * account, as in "google-ann-example-com". Otherwise it equals the connector, so that connecting
   * another account replaces the first.
   */
  slug: string;
  /** The slug of the service. */
  connector: string;
  account: string;
  /** Whether the user has to sign in to the service again. */
  expired: boolean;
  updated_at: string;
}

interface TestResult {
  connected: boolean;
  tool_count: number;
  tool_names: readonly string[];
  error: string | null;
}

/** What the slug of an integration refers to. */
type Target = { offer: Offer; connection: Connection } | { server: McpServer };

/** The connected services and the added servers of each user. */
export class Integrations {
  readonly connections: Records<Connection>;

  constructor(
    gateway: Gateway,
    readonly servers: McpServers,
  ) {
    this.connections = new Records<Connection>(gateway, {
      name: 'connections',
      id: (connection) => connection.slug,
      missing: ['INTEGRATION_NOT_FOUND', 'This account is not connected.'],
    });
  }

  catalog(userId: string): object[] {
    const connections = this.connections.list(userId);
    const accountsOf = ({ slug }: Offer) => connections.filter(({ connector }) => connector === slug);
    return [
      ...offers.map((offer) => describeOffer(offer, accountsOf(offer))),
      ...this.servers.records.list(userId).map(describeServer),
    ];
  }

  /** Whether the agent can use the service right now. */
  works(userId: string, connector: string): boolean {
    // One account that hasn't expired is enough, even if others of the same service have.
    return this.connections.list(userId).some((one) => one.connector === connector && !one.expired);
  }

  find(userId: string, storage: string, slug: string): Target {
    const connection = this.connections.find(userId, slug);
    // Without a connection the connector is undefined and matches no offer, so the search goes on
    // among the servers.
    const offer = offers.find((one) => one.slug === connection?.connector && one.storage === storage);
    if (connection && offer) return { offer, connection };
    const server = this.servers.records.find(userId, slug);
    if (server && storage === 'mcp') return { server };
    throw new GatewayError(404, 'INTEGRATION_NOT_FOUND', 'This integration is not connected.');
  }

  async test(userId: string, target: Target): Promise<TestResult> {
    if ('server' in target) {
      // A rejected test becomes an ordinary result with the error's message, so callers don't have
      // to catch it.
      return this.servers.test(userId, target.server).then(passed, (error: Error) => failed(error.message));
    }
    const { offer, connection } = target;
    return connection.expired ? failed(`${offer.display_name} wants you to sign in again.`) : passed(offer.tool_names);
  }

  /** Adds an account, or renews one that was connected before. */
  connect(userId: string, { slug, multi_instance }: Offer, account: string) {
    // The same account leads to the same slug, so this overwrites an expired entry and makes it
    // usable again.
    this.connections.put(userId, {
      slug: multi_instance ? `${slug}-${slugFor(account)}` : slug,
      connector: slug,
      account,
      expired: false,
    });
  }

  /** Ends the sign-ins to a service, or to a single account. Their users then have to sign in again. */
  expire(slug: string) {
    // Covers all users. "google" means each Google account, while "google-ann-example-com" means
    // that one account, for whoever has connected it.
    const meant = this.connections
      .owners()
      .flatMap((userId) => this.connections.list(userId).map((connection) => ({ userId, connection })))
      .filter(({ connection }) => connection.connector === slug || connection.slug === slug);
    if (meant.length === 0) throw new GatewayError(404, 'INTEGRATION_NOT_FOUND', `Nobody has connected "${slug}".`);
    for (const { userId, connection } of meant) this.connections.change(userId, connection.slug, { expired: true });
  }

  disconnect(userId: string, target: Target) {
    if ('server' in target) this.servers.records.remove(userId, target.server.slug);
    else this.connections.remove(userId, target.connection.slug);
  }

  /** Adds a server. If the user has added the same address before, it replaces that server. */
  addServer(userId: string, server: NewMcpServer): McpServer {
    // Offers are reserved even if the user hasn't connected them, so a server named "Slack"
    // becomes "slack-2".
    const taken = new Set([...offers, ...this.connections.list(userId)].map(({ slug }) => slug));
    // A slug held by a server with the same address counts as free, which is how adding it again
    // replaces it. If "docs" has another address and "docs-2" has this one, the loop below stops
    // at "docs-2".
    const isFree = (slug: string) => {
      const earlier = this.servers.records.find(userId, slug);
      return !taken.has(slug) && (!earlier || earlier.url === server.url);
    };
    const usual = slugFor(server.name);
    let slug = usual;
    for (let count = 2; !isFree(slug); count++) slug = `${usual}-${count}`;
    return this.servers.put(userId, slug, server);
  }
}

const passed = (tool_names: readonly string[]): TestResult => ({
  connected: true,
  tool_count: tool_names.length,
  tool_names,
  error: null,
});

const failed = (error: string): TestResult => ({ connected: false, tool_count: 0, tool_names: [], error });

function describeOffer(offer: Offer, accounts: readonly Connection[]) {
  return {
    ...offer,
    source: 'catalog',
    connected: accounts.length > 0,
    instances: offer.multi_instance ? accounts.map(({ slug, account }) => ({ slug, label: account })) : [],
    server_id: null,
    url: null,
    auth_mode: 'oauth',
    tool_count: offer.tool_names.length,
  };
}

/**
 * Picks its fields one by one, so the headers of a server don't get into the catalog.
 */
function describeServer({ id, slug, name, description, url, auth_mode, tool_names }: McpServer) {
  return {
    slug,
    display_name: description ?? name,
    description: '',
    category: 'custom',
    storage: 'mcp',
    source: 'custom',
    connected: true,
    multi_instance: false,
    instances: [],
    server_id: id,
    url,
    auth_mode,
    tool_names,
    tool_count: tool_names.length,
  };
}

const slugFor = (text: string) => text.toLowerCase().replace(/[^a-z0-9_-]+/g, '-');
