/*
 * Holds the fixed list of services that users can connect, and finds one by its slug. The catalog
 * copies an entry into its answer, a connection stores the entry's slug as its connector, and a
 * test of a connection reports the entry's tool names.
 */
import { GatewayError } from '../server/gateway-error';

/** A service that people can let the agent use. */
export interface Offer {
  /**
   * Stored connections refer to an offer by this text. If it changes, Integrations.find no longer
   * finds the offer of earlier connections. It is also reserved: a server that a user adds can't
   * get the same slug.
   */
  slug: string;
  display_name: string;
  description: string;
  category: string;
  /**
   * Has to equal the storage in a request's path, or the connection isn't found. Slack is found
   * under "mcp" and not under "builtin".
   */
  storage: 'mcp' | 'builtin';
  /** Whether several accounts can be connected side by side. */
  multi_instance: boolean;
  /**
   * Testing a connection that hasn't expired returns this list without asking the service. The
   * catalog derives tool_count from its length, which is 5 for Slack.
   */
  tool_names: readonly string[];
}

/**
 * The catalog keeps this order and puts the user's own servers after it. Lookups take the first
 * match, so each slug may occur only once.
 */
export const offers: readonly Offer[] = [
  {
    slug: 'google',
    display_name: 'Google',
    description: 'Read and draft mail, keep the calendar, and find documents.',
    category: 'productivity',
    storage: 'builtin',
    multi_instance: true,
    tool_names: ['search_mail', 'read_mail', 'draft_mail', 'list_events', 'create_event', 'find_documents'],
  },
  {
    slug: 'slack',
    display_name: 'Slack',
    description: 'Follow channels and answer in them.',
    category: 'communication',
    storage: 'mcp',
    multi_instance: false,
    tool_names: ['list_channels', 'read_channel', 'read_thread', 'search_messages', 'post_message'],
  },
  {
    slug: 'github',
    display_name: 'GitHub',
    description: 'Review pull requests, file issues and look up code.',
    category: 'development',
    storage: 'mcp',
    multi_instance: false,
    tool_names: [
      'list_pull_requests',
      'search_pull_requests',
      'get_pull_request',
      'create_pull_request',
      'list_issues',
      'create_issue',
      'search_code',
      'get_file_contents',
      'add_comment',
    ],
  },
  {
    slug: 'linear',
    display_name: 'Linear',
    description: 'Plan work: find, write and update issues.',
    category: 'development',
    storage: 'mcp',
    multi_instance: false,
    tool_names: ['list_issues', 'get_issue', 'create_issue', 'update_issue', 'add_comment'],
  },
  {
    slug: 'x',
    display_name: 'X',
    description: 'Read posts and write drafts.',
    category: 'communication',
    storage: 'builtin',
    multi_instance: false,
    tool_names: ['search_posts', 'read_post', 'read_profile', 'draft_post'],
  },
  {
    slug: 'notion',
    display_name: 'Notion',
    description: 'Find pages and write new ones.',
    category: 'productivity',
    storage: 'mcp',
    multi_instance: false,
    tool_names: ['search_pages', 'read_page', 'create_page', 'update_page'],
  },
  {
    slug: 'sentry',
    display_name: 'Sentry',
    description: 'Look into errors that users run into.',
    category: 'development',
    storage: 'mcp',
    multi_instance: false,
    tool_names: ['list_errors', 'get_error', 'resolve_error'],
  },
  {
    slug: 'grafana',
    display_name: 'Grafana',
    description: 'Read dashboards and query metrics and logs.',
    category: 'development',
    storage: 'mcp',
    multi_instance: false,
    tool_names: ['list_dashboards', 'query_metrics', 'query_logs'],
  },
];

/**
 * Compares the whole slug, including its case. The slug of a single account, such as
 * "google-ann-example-com", is therefore not found here, only "google" is.
 */
export function needOffer(slug: string): Offer {
  const offer = offers.find((one) => one.slug === slug);
  if (!offer) throw new GatewayError(404, 'INTEGRATION_NOT_FOUND', `There is no integration "${slug}".`);
  return offer;
}
