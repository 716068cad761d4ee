/*
 * Serves the catalog of integrations and lets users add, test, renew and remove them. Offers and
 * servers with OAuth take a detour through the browser: a route describes the sign-in, openSignIn
 * returns the address of its page, and finish calls connect with the account chosen there. Until
 * then, no connection or server is saved. Servers with static headers skip the page and are saved
 * and tested within one request.
 */
import { html } from '../server/browser-page';
import { serveErrand } from '../server/errands';
import { type Fields, isListOf, isObject, isOneOf, isText } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { needOffer, type Offer } from './integration-offer';
import type { Integrations } from './integrations';
import { type McpServer, type NewMcpServer, withoutSecrets } from './mcp-servers';
import { people } from './people';

/** A sign-in to a service in the user's browser. */
interface SignIn {
  name: string;
  accounts: readonly string[];
  /** The slug of the service. The waiting client knows the sign-in by it. */
  connector: string;
  /** Returns the server, if the user has added it. */
  connect(account: string): McpServer | undefined;
}

/** What a request tells of a server that the user adds. */
const ownServer = 'name url description headers secret_headers';

export function serveIntegrations(gateway: Gateway, integrations: Integrations) {
  const { http } = gateway;
  const openSignIn = serveErrand<SignIn>(gateway, {
    path: '/connect',
    title: ({ name }) => `Connect ${name}`,
    form: ({ name, accounts }) => html`
<p>May the agent use ${name} for you? This page stands in for the one of ${name}, and asks for no password.</p>
${accounts.map((account) => html`<p><button name="choice" value="${account}">Continue as ${account}</button></p>`)}
<p><button name="choice" value="">Cancel</button></p>`,
    finish({ accounts, connector, connect }, account) {
      // Anything but one of the offered accounts counts as cancelled, and connect isn't called.
      const isAllowed = accounts.includes(account);
      const server = isAllowed ? connect(account) : undefined;
      // The slug of a new server is settled only when it is added and can differ from the name in
      // the sign-in: a second server "Docs" at another address becomes "docs-2". Offers return no
      // server, so they report their own slug and an empty server_id.
      const result = {
        status: isAllowed ? 'ok' : 'cancelled',
        connector: server?.slug ?? connector,
        server_id: server?.id ?? '',
      };
      return `oauth/complete?${new URLSearchParams(result)}`;
    },
  });

  const signInToOffer = (userId: string, offer: Offer, accounts: readonly string[]): SignIn => ({
    name: offer.display_name,
    accounts,
    connector: offer.slug,
    connect(account) {
      integrations.connect(userId, offer, account);
      return undefined;
    },
  });

  // Offers a single account, since the callbacks given for servers ignore which one was chosen.
  // The connector is the name, because a new server has no slug yet.
  const signInToServer = (
    userId: string,
    { name, description }: Pick<McpServer, 'name' | 'description'>,
    connect: SignIn['connect'],
  ): SignIn => ({ name: description ?? name, accounts: accountsOf(userId).slice(0, 1), connector: name, connect });

  http.on('GET /api/integrations/catalog', (_, { userId }) => ({ integrations: integrations.catalog(userId) }));

  http.on(`POST /api/integrations/oauth/start kind integration ${ownServer}`, (request, { userId }) => {
    const { body } = request;
    if (body.need('kind', isOneOf('catalog', 'custom')) === 'catalog') {
      const offer = needOffer(body.need('integration', isText));
      return { authorize_url: openSignIn(request, signInToOffer(userId, offer, accountsOf(userId))) };
    }
    // Read before the page opens, so that invalid fields fail this request and not the later step
    // in the browser.
    const server = readServer(body, 'oauth');
    const add = () => integrations.addServer(userId, server);
    return { authorize_url: openSignIn(request, signInToServer(userId, server, add)) };
  });

  http.on(`POST /api/integrations/static-mcp ${ownServer}`, async ({ body }, { userId }) => {
    const server = integrations.addServer(userId, readServer(body, 'static_headers'));
    // The server stays added even if its test fails, as test turns the failure into a result with
    // connected false. Secrets are taken out before the server is returned.
    return { server: withoutSecrets(server), test: await integrations.test(userId, { server }) };
  });

  http.on('POST /api/integrations/{storage}/{slug}/test', ({ params: { storage, slug } }, { userId }) =>
    integrations.test(userId, integrations.find(userId, storage, slug)),
  );

  http.on('POST /api/integrations/{storage}/{slug}/reconnect', (request, { userId }) => {
    const { storage, slug } = request.params;
    const target = integrations.find(userId, storage, slug);
    // For an account, only that same account is offered. Its slug then stays the same, and connect
    // renews the entry instead of adding another. A server is returned as it is, with nothing
    // saved anew.
    const signIn =
      'server' in target
        ? signInToServer(userId, target.server, () => target.server)
        : signInToOffer(userId, target.offer, [target.connection.account]);
    return { authorize_url: openSignIn(request, signIn) };
  });

  http.on('DELETE /api/integrations/{storage}/{slug}', ({ params: { storage, slug } }, { userId }) =>
    integrations.disconnect(userId, integrations.find(userId, storage, slug)),
  );
}

const readServer = (body: Fields, auth_mode: McpServer['auth_mode']): NewMcpServer => ({
  name: body.need('name', isName),
  url: body.need('url', isWebAddress),
  description: body.get('description', isText),
  auth_mode,
  headers: body.get('headers', isHeaders) ?? {},
  secretHeaders: body.get('secret_headers', isListOf(isText)) ?? [],
});

/** Returns the accounts with which a user can sign in to services. */
function accountsOf(userId: string): string[] {
  const email = people.find(({ id }) => id === userId)?.email ?? '';
  return [email, email.replace('@', '@home.')];
}

const isName = (value: unknown): value is string => isText(value) && value.trim() !== '';

/**
 * The order matters, as new URL throws on text that canParse refuses. The protocol includes its
 * colon, so "https:" matches and "ftp:" doesn't.
 */
const isWebAddress = (value: unknown): value is string =>
  isText(value) && URL.canParse(value) && /^https?:$/.test(new URL(value).protocol);

function isHeaders(value: unknown): value is Record<string, string> {
  if (!isObject(value) || !Object.values(value).every(isText)) return false;
  try {
    // Built only for its check: the constructor throws on names or values that HTTP doesn't allow,
    // such as a name with a space.
    new Headers(value as Record<string, string>);
    return true;
  } catch {
    return false;
  }
}
